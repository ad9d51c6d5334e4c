// Finding symbols, values of value lists and coded texts in the language. Also checks of passwords.
#include "core/m4val.h"
#include "definitions/codedtexts.h"
#include "definitions/passwords.h"
#include "definitions/smalllanguage.h"
#include "definitions/valuelists.h"

#include <gtest/gtest.h>

#include <set>

using namespace small;

namespace {

class Names : public testing::Test {
protected:
  void SetUp() override { UseLanguage(SmallLanguage()); }
  void TearDown() override { UseLanguage({}); }
};

} // namespace

str255 AmountInWords(const m4val &amount, FieldType) { return "words of " + M4ValToText(amount, 2).str(); }

TEST_F(Names, SymbolsAreFoundAddedAndForgotten) {
  const int item = Symbols().find("ITEMVC");
  EXPECT_EQ(SymbolValue("itemvc"), items);

  const int first = Symbols().findOrAdd("AB"), second = Symbols().findOrAdd("BA"); // the sum of their bytes is the same
  EXPECT_EQ(Symbols().findOrAdd("AB"), first);
  EXPECT_NE(second, first);
  EXPECT_EQ(Symbols().entries[first].kind, skNew);
  EXPECT_EQ(SymbolValue("ab"), -1);
  ResetSymbolTable();
  EXPECT_EQ(Symbols().find("AB"), -1);

  EXPECT_EQ(FindClassName(12), "ITEMCLASS"); // not OTHERLIST, which has the same number
  EXPECT_EQ(FindClassName(items), "");

  // The table has a limited size. When it is full, findOrAdd returns -1.
  const std::string name(200, 'N');
  int last = 0;
  for (int i = 0; last != -1 && i < 1000; i++) last = Symbols().findOrAdd(name + std::to_string(i));
  EXPECT_EQ(last, -1);
  EXPECT_EQ(Symbols().find("ITEMVC"), item);
}

TEST_F(Names, ValuesAndTheirTexts) {
  EXPECT_EQ(ValueListText(colours, 7).text, "Blue");
  EXPECT_EQ(ValueListText(colours, 7).index, 1);
  EXPECT_EQ(ValueListText(colours, 8).text, "8");
  EXPECT_EQ(ValueListText(0, -8).text, "-8");
  EXPECT_EQ(ValueListCode(colours, "gREEN").code, 9); // upper and lower case are equal
  EXPECT_EQ(ValueListCode(colours, "12").code, 12);
  EXPECT_EQ(ValueListText(ModuleNames, 6).text, "&Orders");
  EXPECT_EQ(ValueListCode(RegisterNames, "Items").code, 12);
  EXPECT_EQ(ValueListAt(colours, 2).code, 9);
  EXPECT_EQ(ValueListAt(colours, 3).text, "");
  EXPECT_EQ(ValueListAt(ModuleNames, -1).text, "");

  EXPECT_EQ(GetLangText(-300), "below zero");
  EXPECT_EQ(GetLangText(32767).size(), 255u);
  EXPECT_EQ(GetLangText(0), "");
  EXPECT_EQ(GetLangText(2), "");
}

TEST_F(Names, CodedTextsArePutIntoWords) {
  const m4val amount("12.5");
  const std::int16_t year = 2005;
  const std::string coded = "Due " + PackFieldValue(&amount, ftAmount).str() + " of " +
                            PackFieldValue(&year, ftInt).str() + ": \4" + std::string("\x14\x27", 2) + "\4\2" +
                            std::string(1, '\0') + ", \6" +
                            std::string(reinterpret_cast<const char *>(&amount), sizeof amount) + ".";
  EXPECT_EQ(ExpandCodedText(coded), "Due 12.50 of 2005: Blue, words of 12.50.");
  EXPECT_EQ(ExpandCodedText(std::string("\4\x27\x14 \5\0\x0A\x07\xD5", 9), true), "Blue 2005");

  // A coded text that is cut off or has an unknown type is shown as far as possible. Nothing is read beyond its end.
  for (std::size_t size = 0; size < coded.size(); size++) ExpandCodedText(std::string(coded, 0, size));
  EXPECT_EQ(ExpandCodedText(std::string("a\5\1\0b\5\xFF\x7F", 8) + "c"), "abc");
}

TEST(Passwords, OnlyTheRightOneMatches) {
  const std::string hash = HashPassword("demo");
  EXPECT_LE(hash.size(), 100u); // the size of the field for it in the user's record
  EXPECT_EQ(hash.find("demo"), hash.npos);
  EXPECT_NE(hash, HashPassword("demo"));
  EXPECT_TRUE(PasswordMatches("demo", hash));
  for (const char *wrong : {"Demo", "", "demo ", "dem"}) EXPECT_FALSE(PasswordMatches(wrong, hash)) << wrong;
  EXPECT_FALSE(PasswordMatches(std::string_view("demo\0x", 6), hash));
  for (const char *noHash : {"", "*", "demo", "$", "*0"}) EXPECT_FALSE(PasswordMatches("demo", noHash)) << noHash;
  EXPECT_FALSE(PasswordMatches("", ""));
}
