/*
 * Checks the functions for short texts: appending, trimming, searching, comparing, splitting
 * ranges, testing codes against a selection and reading piece by piece. Most tests are tables of
 * input and expected result, where a new case is one more row. The last test feeds random bytes to
 * the same functions and to the conversions of dates and amounts, looking only for reads outside
 * the text. It changes the shared `formats` on the way and has to put them back.
 */
#include "core/text.h"

#include "core/date.h"
#include "core/m4val.h"
#include "support/fuzz.h"

#include <gtest/gtest.h>

#include <memory>

namespace {

std::string Of(int length, char character = 'x') { return std::string(length, character); }

// A text holds 255 characters. 200 + 100 does not fit and leaves the text as it was, while 200 +
// 55 fills it exactly.
TEST(Text, AppendsWholeOrNotAtAll) {
  str255 text = Of(200);
  EXPECT_FALSE(text.append(Of(100)));
  EXPECT_EQ(text.size(), 200u);
  EXPECT_TRUE(text.append(Of(55)));
  EXPECT_EQ(text.size(), 255u);
  EXPECT_EQ(CLineToPStr(Of(300)).size(), 254u);
  EXPECT_EQ(CLineToPStr("one\r\ntwo"), "one");

  str255 list;
  // An empty item is skipped without a comma. "efghi" would make the list 11 characters long and
  // is left out, but the shorter "efg" after it still fits with 9.
  for (const char *item : {"ab", "", "cd", "efghi", "efg"}) PStrAppendItem(list, item, 10);
  EXPECT_EQ(list, "ab,cd,efg");
}

TEST(Text, StoredTextsAreFilledWithZeros) {
  Str<4> field = "abcd";
  field = "x";
  // One byte for the length, then the characters. The shorter value must wipe out the rest of
  // "abcd", or equal texts would differ when their bytes are compared.
  const unsigned char expected[6] = {1, 'x', 0, 0, 0, 0};
  static_assert(sizeof field == 6);
  EXPECT_EQ(0, std::memcmp(&field, expected, 6));
}

TEST(Text, TrimsFillsAndFinds) {
  EXPECT_EQ(PStrTrimRight("   "), "");
  EXPECT_EQ(PStrTrimRight("ab  "), "ab");
  EXPECT_EQ(PStrTrimRight(""), "");
  EXPECT_EQ(PStrPadLeft("42", '0', 5), "00042");
  EXPECT_EQ(PStrPadLeft("42", '0', 1), "42");
  EXPECT_EQ(PStrPadRight("42", ' ', 4), "42  ");
  EXPECT_EQ(PStrDigitsOnly("1a 2-3"), "123");
  EXPECT_EQ(PStrRemoveSpaces(" a b "), "ab");
  // Positions count from 1, so that 0 can mean not found. An empty text is found at 1, even in an
  // empty text.
  EXPECT_EQ(PStrFindNoCase("Internet", "NET"), 6);
  EXPECT_EQ(PStrFindNoCase("Internet", ""), 1);
  EXPECT_EQ(PStrFindNoCase("", ""), 1);
  EXPECT_EQ(PStrFindNoCase("Internet", "nets"), 0);
  EXPECT_EQ(SplitPathName("C:\\DATA\\X.TXT").name, "X.TXT");
  EXPECT_EQ(SplitPathName("C:\\DATA\\X.TXT").folder, "C:\\DATA");
  EXPECT_EQ(SplitPathName("/home/logo.bmp").name, "logo.bmp");
  EXPECT_EQ(SplitPathName("X.TXT").name, "X.TXT");
}

TEST(Text, IsOrderedWithoutRegardToCase) {
  EXPECT_EQ(PStrCompare("b", "C"), -1);
  EXPECT_EQ(PStrCompare("ab", "abc"), -1);
  EXPECT_EQ(PStrCompare("AB", "ab"), 0);
  EXPECT_EQ(PStrCompareN(3, "abX", "aby"), 0);
  // Bytes are compared by their value without a sign: the capital B (0x42) comes before a (0x61),
  // and 0xE5 comes after it. With signed characters 0xE5 would be negative and come first.
  EXPECT_EQ(PStrCompareBytes("B", "a"), -1);
  EXPECT_EQ(PStrCompareBytes("\xE5", "a"), 1);
}

TEST(Text, Ranges) {
  // Without a separator both ends are the same, while an end left out stays empty. Only the first
  // range of a list is taken: " 100:199, 300" gives 100 and 199.
  const struct {
    const char *text, *from, *to;
  } texts[] = {{"A:B", "A", "B"},  {"A", "A", "A"},     {"A:", "A", ""},   {":B", "", "B"},
               {"A, B", "A", "B"}, {"A B", "A", "B"},   {"", "", ""},      {" 100:199, 300", "100", "199"},
               {" A ", "A", "A"},  {"A : B", "A", "B"}, {"A : ", "A", ""}, {" : B", "", "B"}};
  for (const auto &[text, from, to] : texts) {
    EXPECT_EQ(SplitRange(text).from, from) << text;
    EXPECT_EQ(SplitRange(text).to, to) << text;
  }
  // An end left out becomes -1, and a number too large for an int stops at INT32_MAX. In "5\2267"
  // the octal escape takes three digits at most, so the 7 is a character of its own.
  const struct {
    const char *text;
    int from, to;
  } numbers[] = {{"100-200", 100, 200}, {"300", 300, 300}, {"5 / 7", 5, 7},       {"5-", 5, -1},
                 {"-7", -1, 7},         {"", -1, -1},      {"1233 ", 1233, 1233}, {" 60", 60, 60},
                 {" 5 : 7 ", 5, 7},     {"5 : ", 5, -1},   {"5 to 7", 5, 7},      {"5:99999999999", 5, INT32_MAX},
                 {"5\2267", 5, 7}}; // the last one has the long dash of a word processor
  for (const auto &[text, from, to] : numbers) {
    EXPECT_EQ(ParseIntRange(text).from, from) << text;
    EXPECT_EQ(ParseIntRange(text).to, to) << text;
  }
  // What is not a range gives one from INT32_MAX to 0. No number lies in it, so a mistyped
  // selection finds nothing instead of everything.
  for (const char *text : {"SALES", "11o:1110", "110:111o", "5,7", "5 , 7", "5:7:9"}) {
    EXPECT_EQ(ParseIntRange(text).from, INT32_MAX) << text;
    EXPECT_EQ(ParseIntRange(text).to, 0) << text;
  }
}

TEST(Text, CodesInASelection) {
  // Codes are compared as texts, so "10" lies between "1" and "2". A range whose ends are reversed
  // holds nothing, and neither does an empty selection. An empty `in` means that the row has no
  // code to be found.
  const struct {
    const char *selection, *in, *out;
  } cases[] = {{"3000:3999", "3010", "4000"},
               {"3000", "3000", "3010"},
               {"A:C,X", "B", "D"},
               {"A:C, X", "X", ""},
               {"1510 : 1930", "1600", "2000"},
               {"1 , 3", "3", "2"},
               {"-4000+5000", "5000", "4500"},
               {"1:2", "10", "3"},
               {"3999:3000", "", "3500"},
               {"", "", "1"}};
  for (const auto &[selection, in, out] : cases) {
    EXPECT_TRUE(!*in || CodeInSelection(in, selection)) << selection;
    EXPECT_FALSE(CodeInSelection(out, selection)) << selection;
  }
}

TEST(Text, IsReadPieceByPiece) {
  // Every call takes its piece from the place where the previous one stopped, so the order of the
  // calls is part of the test. Token and number skip the spaces before them.
  TextReader reader("  100-200,;x1*+ 2.5 the rest");
  EXPECT_EQ(reader.tokenSigned(), "100");
  EXPECT_EQ(reader.operators(), "-");
  EXPECT_EQ(reader.token(), "200");
  EXPECT_EQ(reader.separators(), ",;");
  EXPECT_EQ(reader.nonDigits(), "x");
  EXPECT_EQ(reader.digits(), "1");
  EXPECT_EQ(reader.operators(), "*+");
  EXPECT_EQ(reader.number(), 2.5);
  reader.skipSpaces();
  // The position counts from 1: twenty characters have been read, and the t of "the" is the 21st.
  EXPECT_EQ(reader.position(), 21);
  EXPECT_EQ(reader.rest(), "the rest");
  EXPECT_TRUE(reader.atEnd());
}

// Gives random bytes to the functions for texts. Each text has a memory block of exactly its size, so the sanitizers
// report any read beyond it. `walk` reads every result.
TEST(Text, OfAnyContentStaysInItsBounds) {
  // These characters steer the parsers as digits, separators, signs, exponents, path separators
  // and line ends. Three of four bytes come from here, as purely random ones would seldom get past
  // the first check.
  const std::string_view likely = "0123456789 ,.:;-+eE\\/\n";
  Fuzz fuzz;
  std::mt19937 &random = fuzz.random;
  while (fuzz.goesOn()) {
    // Nine of ten texts are shorter than 40 characters. The others may have up to 399, so that the
    // limit of 255 is passed as well.
    const std::size_t size = fuzz.below(fuzz.below(10) ? 40 : 400);
    const auto bytes = std::make_unique<char[]>(size);
    for (std::size_t i = 0; i < size; i++)
      bytes[i] = random() % 4 ? likely[random() % likely.size()] : static_cast<char>(random());
    const std::string_view text(bytes.get(), size), part = text.substr(0, random() % (size + 1));
    // From -100 to 499, so that widths, decimals and starting positions also fall outside what is
    // reasonable.
    const int number = static_cast<int>(random() % 600) - 100;
    // Today's separators may thus be any byte, or missing when the text is empty.
    formats.decimalSeparator = part.substr(0, 1);
    formats.thousandsSeparator = text.substr(0, 1);
    formats.grouping = true;

    std::size_t sum = 0;
    const auto walk = [&](std::string_view result) {
      for (const unsigned char character : result) sum += character;
    };
    for (const str255 &result :
         {CLineToPStr(text), UpcasePStr(text), PStrTrimRight(text), PStrDigitsOnly(text), PStrRemoveSpaces(text),
          PStrPadLeft(text, 'x', number & 255), PStrPadRight(text, 'x', number & 255), SplitPathName(text).name,
          IncrementCodeNumber(text), DateToText(TextToDate(text)), M4ValToText(TextToM4Val(text), 7),
          RealToText(TextToReal(text), 7), M4ValToText(m4val(text), number % 10)})
      walk(result);
    walk(SplitRange(text).from);
    walk(SplitRange(text).to);
    PStrCompareN(static_cast<std::size_t>(random() % 300), text, part);
    PStrFindNoCase(text, part);
    TextToInt(text);
    ParseIntRange(text);

    // The reader may start before the text or behind its end.
    TextReader reader(text, number);
    for (int step = 0; step < 8; step++) switch (random() % 7) {
      case 0: walk(reader.token()); break;
      case 1: walk(reader.tokenSigned()); break;
      case 2: walk(reader.separators()); break;
      case 3: walk(reader.digits()); break;
      case 4: walk(reader.nonDigits()); break;
      case 5: walk(reader.operators()); break;
      case 6: reader.number(); break;
      }
    walk(reader.rest());

    // An amount of random bytes, as in a damaged file, can be shown and calculated with.
    m4val value;
    for (std::uint8_t &byte : value.bytes) byte = static_cast<std::uint8_t>(random());
    walk(M4ValToText(M4ValRound(value * value + value / 3, number % 30), 7));
    walk(M4ValToText(value, 7));
    M4ValToInt(value);
  }
  // Other tests in the same process expect the default formats.
  formats = {};
}

} // namespace
