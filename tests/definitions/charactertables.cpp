/*
 * Checks the character tables that are read from language/characters.txt for each language.
 * Reading a language also puts its tables in use, so the tests look at the shared `characters` or
 * compare texts through the functions for them. First come rules that hold for each language in
 * the list, then the order of its words, and last a checksum of the weights. Each test has to go
 * back to the empty tables, since the others share them.
 */
#include "definitions/compiler/charactertables.h"

#include "core/text.h"
#include "support/paths.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace {

class CharacterTablesOf : public testing::TestWithParam<const char *> {
protected:
  // A failed ASSERT here keeps the body of the test from running, so the tests below can rely on
  // having the tables of their language.
  void SetUp() override {
    Faults faults;
    const auto made = ReadCharacters(SourceFile("language/characters.txt"), GetParam(), faults);
    for (const std::string &fault : faults.list()) ADD_FAILURE() << fault;
    ASSERT_TRUE(made);
  }
  void TearDown() override { UseCharacters({}); }
};

INSTANTIATE_TEST_SUITE_P(Languages, CharacterTablesOf,
                         testing::Values("SWE", "FIN", "DAN", "NOR", "ENG", "USA", "ICE", "EST", "LAT", "LIT", "POL",
                                         "CZE", "ROM", "RUS", "KAZ"),
                         [](const auto &info) { return std::string(info.param); });

TEST_P(CharacterTablesOf, ComeBackFromTheMacintosh) {
  const CharacterTables &t = characters;
  for (int c = 0; c < 256; c++) {
    // If all 256 values come back, no two characters share a foreign one, and nothing is lost on
    // the way there and back.
    EXPECT_EQ(t.toForeign[t.fromForeign[c]], c);
    // Making a capital here must give the same as going over, making it there and coming back.
    EXPECT_EQ(t.capitals[c], t.fromForeign[t.foreignCapitals[t.toForeign[c]]]);
    if (c < 128) {
      EXPECT_EQ(t.fromForeign[c], c);
      EXPECT_EQ(t.linePrinter[c], c);
    }
  }
}

TEST_P(CharacterTablesOf, OrderSmallLettersAsTheirCapitals) {
  // Texts are compared by these weights, so a small letter with a weight of its own would make
  // "ab" and "AB" different.
  for (int c = 0; c < 256; c++) EXPECT_EQ(characters.order[c], characters.order[characters.capitals[c]]) << c;
}

// The words of each line are in the order of a dictionary. Words joined by = are equal when they are compared.
TEST(CharacterOrder, IsThatOfTheLanguage) {
  const struct {
    const char *language, *words;
  } cases[] = {
      {"SWE", "Zorn Åberg ÄRLIG=ärlig Öberg"},
      {"SWE", "1a A=À B E=è É=é F S=š=ß Y=ÿ Ü=ü Z=Ž Å Æ=Ä=ä Ø=ö=Õ"},
      {"ICE", "a á d ð e é Ý z þ æ=ä ö=ø ƒ"},
      {"LAT", "a ā c č k ķ ž"},
      {"LIT", "e ę ė i į y z ž"},
      {"CZE", "c č ć h l ł o ó r ř z ž ź ż"},
      {"ROM", "a ă â i î s ș=ş t ţ"},
      {"RUS", "z А Г=Ѓ Е Ё Ж К=Ќ я=Я Ђ Џ"},
      {"KAZ", "а ә б к қ ы і ь я"},
  };
  for (const auto &[language, words] : cases) {
    Faults faults;
    ASSERT_TRUE(ReadCharacters(SourceFile("language/characters.txt"), language, faults));
    // The conversion from UTF-8 depends on the tables in use, so the language has to be read
    // first.
    const std::string text = desk::FromUtf8(words);
    std::size_t begin = 0;
    while (true) {
      // Each step compares two neighbours, and the second becomes the first of the next step. "a á
      // d" gives a with á, then á with d. The loop ends when no separator follows, as the last
      // word has been compared by then.
      const std::size_t end = text.find_first_of(" =", begin);
      if (end == text.npos) break;
      const std::size_t next = std::min(text.find_first_of(" =", end + 1), text.size());
      const std::string a = text.substr(begin, end - begin), b = text.substr(end + 1, next - end - 1);
      EXPECT_EQ(PStrCompare(a, b), text[end] == '=' ? 0 : -1) << language << ": " << desk::ToUtf8(a + " " + b);
      // The opposite direction is checked too, because sorting needs both answers to agree.
      EXPECT_EQ(PStrCompare(b, a), text[end] == '=' ? 0 : 1);
      begin = end + 1;
    }
  }
  UseCharacters({});
}

// The indexes of existing databases are sorted by these weights.
TEST(CharacterOrder, NeverChanges) {
  const struct {
    const char *language;
    std::uint32_t checksum;
  } cases[] = {{"SWE", 2649366685}, {"ICE", 1003107831}, {"EST", 1859277114}, {"LAT", 2873161},   {"LIT", 3032962778},
               {"POL", 3135247456}, {"ROM", 1031158965}, {"RUS", 480163149},  {"KAZ", 4020492913}};
  for (const auto &[language, checksum] : cases) {
    Faults faults;
    const auto made = ReadCharacters(SourceFile("language/characters.txt"), language, faults);
    std::uint32_t sum = 0;
    // The sum wraps around at 32 bits. Multiplying makes the place of a weight count: 1, 2 gives
    // 33, but 2, 1 gives 63.
    for (const std::uint8_t weight : made->tables.order) sum = sum * 31 + weight;
    EXPECT_EQ(sum, checksum) << language << ": existing databases would no longer find their records";
  }
  UseCharacters({});
}

} // namespace
