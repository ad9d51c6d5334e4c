/*
 * Checks how each type of field turns typed text into stored bytes and back into text. `Str2Field`
 * stores, `Field2StrEx` and `Field2Str` show, and most tests go through both, as what comes back
 * may differ from what was typed through cutting, rounding or replacing. The results depend on the
 * language, for lists of values, on the shared `formats`, and on the country. The fixture sets the
 * first two and clears them again; the country is a variable here.
 */
#include "definitions/fieldtypes.h"
#include "core/date.h"
#include "core/m4val.h"
#include "definitions/smalllanguage.h"

#include <gtest/gtest.h>

namespace {

class FieldTypes : public testing::Test {
protected:
  void SetUp() override {
    UseLanguage(small::SmallLanguage());
    // Designated initialisers leave the other settings at their defaults. These give dates with
    // the year first, as in 2005-03-02.
    formats = {.dateSeparator = "-", .dateOrder = 2, .fourDigitYear = 1, .dayWidth = 1, .monthWidth = 1};
  }
  void TearDown() override {
    UseLanguage({});
    formats = {};
  }
};

template <class T> std::string Stored(const T &value) { return {reinterpret_cast<const char *>(&value), sizeof value}; }

std::int16_t country = 0;

} // namespace

// Takes the place of the program's own function, so that a test can change the country by setting
// `country`.
std::int16_t GetCountryCode() { return country; }

// What is typed into a field, and what it shows then.
TEST_F(FieldTypes, KeepWhatTheyShow) {
  struct Case {
    FieldType type;
    int length;
    const char *typed, *shown;
  };
  // Halves are rounded away from zero: 12.345 gives 12.35, and -0.005 gives -0.01. 70000 does not
  // fit into 16 bits and becomes 0. An empty `ftNumber` stays empty, whereas an empty `ftLong`
  // shows 0. `ftDec23` shows at least two decimals and at most three. A value is found by its name
  // or its code, and a code that is not in the list is shown as a number.
  const Case cases[] = {
      {ftText, 5, "long text", "long "},
      {ftUpper, 5, "abcdef", "ABCDE"},
      {ftCode, 3, "a b:c", "A_B"},
      {ftCode, 20, " chair ", "CHAIR"},
      {ftPassword, 5, "secret", "*****"},
      {ftNumber, 0, "", ""},
      {ftNumber, 0, "-12", "-12"},
      {ftLong, 0, "", "0"},
      {ftInt, 0, "12.9", "12"},
      {ftInt, 0, "70000", "0"},
      {ftChar, 0, "65", "A"},
      {ftChar, 0, "118", "\x12"},
      {ftByte, 0, "yes", "1"},
      {ftByte, 0, "0", "0"},
      {ftValue, 0, "12", "12"},
      {ftValue, small::colours, "Blue", "Blue"},
      {ftValue, small::colours, " Blue ", "Blue"},
      {ftValue, small::colours, "7", "Blue"},
      {ftValue, small::colours, "8", "8"},
      {ftDate, 0, "2005-03-02", "2005-03-02"},
      {ftDate, 0, "", ""},
      {ftStamp, 0, "2005-03-02", ""},
      {ftAmount, 0, "12.345", "12.35"},
      {ftAmount, 0, "", ""},
      {ftAmount, 0, "-0.005", "-0.01"},
      {ftDec0, 0, "2.5", "3"},
      {ftDec1, 0, "1.25", "1.3"},
      {ftDec3, 0, "1.5", "1.5"},
      {ftDec3, 0, "2", "2"},
      {ftDec3, 0, "1.23456", "1.235"},
      {ftDec23, 0, "1.23", "1.23"},
      {ftDec23, 0, "1.234", "1.234"},
      {ftDec23, 0, "10", "10.00"},
      {ftDec4, 0, "1.00005", "1.0001"},
      {ftDec5, 0, "1.234565", "1.23457"},
      {ftDec5, 0, "100", "100"},
      {ftNegated, 0, "5", "5.00"},
      {ftDebit, 0, "5", "5.00"},
      {ftCredit, 0, "5", "5.00"},
      {ftRaw32, 0, "5", ""},
  };
  for (const Case &c : cases) {
    // Aligned for any number or amount, and with room behind the longest text. As it is filled
    // with zeros, a byte written behind the field shows up below.
    alignas(8) char field[260] = {};
    Str2Field(field, c.type, c.length, c.typed);
    EXPECT_EQ(Field2StrEx(field, c.type, c.length), c.shown) << "type " << c.type << " given " << c.typed;
    // Storing a field must not write beyond its end.
    EXPECT_EQ(std::string(field + std::max(FieldStorage(c.type, c.length), 1), 8), std::string(8, '\0')) << c.type;
  }
}

TEST_F(FieldTypes, ShowAmountsInTheirOwnWay) {
  const m4val amount("12545.678");
  EXPECT_EQ(Field2Str(&amount, ftThousands), "13'");
  // The country decides whether thousands are shown with a decimal: 12545.678 is 13' or 12.5'.
  country = 27;
  EXPECT_EQ(Field2Str(&amount, ftThousands), "12.5'");
  country = 0;
  // 24,999,999 is rounded to 25 millions, not cut to 24. A blank amount shows nothing, not even
  // the sign for percent or thousands.
  const m4val much(24999999), percent(7), blank = m4val::blank();
  EXPECT_EQ(Field2Str(&much, ftMillions), "25\"");
  EXPECT_EQ(Field2Str(&percent, ftSignPercent), "+7%");
  EXPECT_EQ(Field2Str(&percent, ftPercent), "7%");
  for (const FieldType type :
       {ftThousands, ftMillions, ftSignPercent, ftPercent, ftAmount, ftDebit, ftCredit, ftNegated, ftDec23})
    EXPECT_EQ(Field2Str(&blank, type), "") << type;

  const TimeStamp stamp{{2005, 3, 12, 9, 5, 0}};
  EXPECT_EQ(Field2Str(&stamp, ftStamp), "2005-03-12 09.05.00");
  const str255 name("a_b");
  // A code is stored with an underscore for each space inside it, and this type shows it as a
  // space again.
  EXPECT_EQ(Field2Str(&name, ftShowBlank), "a b");
}

// The columns debit and credit show one amount, depending on its sign. Clearing the column that is empty must not clear
// the amount.
TEST_F(FieldTypes, DebitAndCreditShareAnAmount) {
  struct Case {
    int stored;
    FieldType column;
    const char *typed;
    m4val after;
  };
  // A positive amount is a debit, a negative one a credit. With -5 the debit column is empty, so
  // clearing it leaves -5, but typing 3 there replaces the amount by 3. Typing 3 as credit stores
  // -3.
  for (const Case &c : {Case{-5, ftDebit, "", m4val(-5)},
                        {5, ftDebit, "", m4val::blank()},
                        {-5, ftDebit, "3", m4val(3)},
                        Case{5, ftCredit, "", m4val(5)},
                        {-5, ftCredit, "", m4val::blank()},
                        {5, ftCredit, "3", m4val(-3)}}) {
    m4val amount(c.stored);
    Str2Field(&amount, c.column, 0, c.typed);
    EXPECT_EQ(amount, c.after) << c.stored << " type " << c.column << " given " << c.typed;
  }
}

// A password is shown as stars. If exactly these stars are stored again, the password does not change.
TEST_F(FieldTypes, APasswordStaysWhenItsStarsComeBack) {
  Str<12> password("abc");
  // Three stars are what "abc" shows, so nothing is stored. Any other text is a new password, even
  // if it has a star in it.
  Str2Field(&password, ftPassword, 12, "***");
  EXPECT_EQ(password, "abc");
  Str2Field(&password, ftPassword, 12, "a*b");
  EXPECT_EQ(password, "a*b");
  ClearField(&password, ftPassword, 12);
  // Every byte has to be zero, including those behind the length, so that nothing of the old
  // password stays in the record.
  EXPECT_EQ(Stored(password), std::string(sizeof password, '\0'));
}

TEST_F(FieldTypes, TellWhetherSomethingChanged) {
  m4val amount("12.34");
  // The values are compared, not the texts: 12.3400 is the same amount as 12.34.
  EXPECT_FALSE(Str2FieldChanged(&amount, ftAmount, 0, "12.3400"));
  EXPECT_TRUE(Str2FieldChanged(&amount, ftAmount, 0, "12.35"));

  tLongDate date{2, 3, 2005};
  ClearField(&date, ftDate, 0);
  EXPECT_TRUE(date.empty());
  // Clearing a date does not wipe all of it, as the month is still 3. Whether a date is empty must
  // therefore be asked with `empty()`, not by comparing it with zeros.
  EXPECT_EQ(date.month, 3);
}
