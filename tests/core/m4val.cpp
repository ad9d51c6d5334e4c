/*
 * Checks decimal amounts with seven decimals: how they are stored, calculated, compared, rounded,
 * written and read. `Shown` turns results into plain text for comparison, whatever the format
 * settings are. Those settings are global, so the fixture resets them around each test. An amount
 * can also be blank, which often counts as zero in sums but is a value of its own, and which is
 * the result where none can be given, as after a division by zero.
 */
#include "core/m4val.h"

#include "core/date.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

const m4val Blank = m4val::blank();
m4val V(const char *literal) { return m4val(std::string_view(literal)); }

// A value with all its decimals, independent of the format settings.
std::string Shown(const m4val &value) {
  // The global settings are changed for this one call and put back, so a test may call this after
  // `comma()`.
  const FormatSettings before = formats;
  formats.decimalSeparator = ".";
  formats.grouping = false;
  std::string text = value.isBlank() ? "blank" : M4ValToText(value, 7).str();
  formats = before;
  // Zeros are taken away only as far as the point, so 150.0000000 becomes 150 and not 15.
  while (text.find('.') != text.npos && (text.back() == '0' || text.back() == '.')) {
    const bool point = text.back() == '.';
    text.pop_back();
    if (point) break;
  }
  return text;
}

class Amounts : public testing::Test {
protected:
  void SetUp() override { formats = {}; }
  void TearDown() override { formats = {}; }
  void comma() { formats.decimalSeparator = ",", formats.thousandsSeparator = " "; }
};

TEST_F(Amounts, AreStoredDigitByDigit) {
  const unsigned char expected[16] = {0x70, 0x56, 0x34, 0x12, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0x80};
  const m4val value("-1.234567");
  // Compares raw memory, so a changed layout fails here even if all calculations still come out
  // right.
  EXPECT_EQ(0, std::memcmp(&value, expected, 16));
  const unsigned char blank[16] = {0, 0, 0x0F};
  EXPECT_EQ(0, std::memcmp(&Blank, blank, 16));
}

TEST_F(Amounts, AddSubtractMultiplyAndDivide) {
  // At most 21 digits fit before the point, so 100000000000 * 10000000000 with its 22 digits gives
  // blank. Products and quotients are rounded at the seventh decimal, but `M4ValDiv100` cuts:
  // -0.0000099 / 100 is -0.000000099 and becomes 0, not -0.0000001. One blank factor counts as
  // zero; two give blank.
  const struct {
    m4val result;
    const char *expected;
  } cases[] = {
      {V("0.1") + V("0.2"), "0.3"},
      {V("99999999999999.9999999") + V("0.0000001"), "100000000000000"},
      {V("5") - V("7.25"), "-2.25"},
      {V("-5") + V("5"), "0"},
      {V("100000000000000000000") - V("0.0000001"), "99999999999999999999.9999999"},
      {Blank + Blank, "0"},
      {Blank + V("3"), "3"},
      {Blank - V("3"), "-3"},
      {V("1") / V("3"), "0.3333333"},
      {V("2") / V("3"), "0.6666667"},
      {V("-2") / V("3"), "-0.6666667"},
      {Blank * 5, "0"},
      {Blank * Blank, "blank"},
      {Blank / Blank, "blank"},
      {V("5") / 0, "blank"},
      {V("5") / Blank, "blank"},
      {V("0") / 5, "0"},
      {V("12345678901.23") * V("1000"), "12345678901230"},
      {V("-0.0001") * V("0.0005"), "-0.0000001"}, // a half is rounded away from zero
      {V("100000000000") * V("10000000000"), "blank"},
      {V("123456789012345678901.1234567") * 1, "123456789012345678901.1234567"},
      {M4ValTimes100(V("1.5")), "150"},
      {M4ValTimes100(Blank), "0"},
      {M4ValDiv100(V("-0.0000099")), "0"},
      {-Blank, "blank"},
      {-V("0"), "0"},
      {M4ValAbs(V("-7")), "7"},
      {M4ValPercentOf(V("12.5"), V("-80")), "-10"},
      {M4ValPercentOf(V("12.5"), V("100"), 0), "13"},
      {M4ValPercentOf(V("5"), Blank), "blank"},
  };
  for (const auto &[result, expected] : cases) EXPECT_EQ(Shown(result), expected);
  EXPECT_TRUE((V("5") - V("5")) == V("0")) << "zero has no sign";
}

TEST_F(Amounts, PriceTimesQuantityLessDiscount) {
  // 10 * 3 / 4 is 7.5, and 10 percent less is 6.75. A blank or zero divisor means no division, so
  // the third case is 30 less 10 percent, or 27. The result is rounded to two decimals, as 0.165
  // becomes 0.17.
  EXPECT_EQ(Shown(M4ValMulDivDisc2(10, 3, 4, 10)), "6.75");
  EXPECT_EQ(Shown(M4ValMulDivDisc2(10, 3, 4, 150)), "7.5") << "no such discount";
  EXPECT_EQ(Shown(M4ValMulDivDisc2(10, 3, Blank, 10)), "27");
  EXPECT_EQ(Shown(M4ValMulDivDisc2(Blank, 3, 4, 10)), "0");
  EXPECT_EQ(Shown(M4ValMulDivDisc2(V("0.33"), V("0.5"), 0, 0)), "0.17");
  EXPECT_EQ(Shown(M4ValMulDivDisc2(V("-1.005"), 1, 0, 0)), "-1.01");
  // The discount of -100 doubles a third. Rounding must wait for the end, as twice 0.3333333 would
  // give 0.6666666.
  EXPECT_EQ(Shown(M4ValMulDivDisc(1, 1, 3, -100)), "0.6666667") << "a negative discount is added";
}

TEST_F(Amounts, BlankIsNotZeroButComparesAsZero) {
  EXPECT_EQ(M4ValCompare(Blank, 0), 0);
  // A comparison that gives 0 therefore does not prove that two amounts are the same.
  EXPECT_FALSE(M4ValEqual(Blank, 0));
  EXPECT_TRUE(M4ValEqual(Blank, Blank));
  const m4val ordered[] = {V("-10"), V("-9.5"), V("-0.0000001"), 0, V("0.0000001"), V("9"), V("10")};
  // The amounts ascend, so comparing the indexes gives the expected sign for all 49 pairs,
  // including each amount with itself.
  for (int a = 0; a < 7; a++)
    for (int b = 0; b < 7; b++) EXPECT_EQ(M4ValCompare(ordered[a], ordered[b]), a < b ? -1 : a > b) << a << " " << b;
  EXPECT_EQ(M4ValSign(Blank), 0);
  EXPECT_EQ(M4ValSign(V("-0.01")), -1);
  EXPECT_TRUE(M4ValMin(0, Blank).isBlank()) << "the second on a tie";
}

TEST_F(Amounts, Round) {
  // Halves go away from zero. Negative decimals round before the point, so -155 to -1 gives -160.
  // `CashRounding` goes to the nearest multiple of 0.05: 1.024 gives 1, but 1.025 lies in the
  // middle and gives 1.05.
  const struct {
    const char *value;
    int decimals;
    const char *expected;
  } cases[] = {
      {"2.345", 2, "2.35"},
      {"-2.345", 2, "-2.35"},
      {"2.344", 2, "2.34"},
      {"2.3449999", 2, "2.34"},
      {"1.2345678", 4, "1.23456"},
      {"-0.004", 2, "0"},
      {"999.95", 1, "1000"},
      {"0.5", 0, "1"},
      {"-155", -1, "-160"},
      {"50", -2, "100"},
      {"49", -2, "0"},
      {"1.02", CashRounding, "1"},
      {"1.03", CashRounding, "1.05"},
      {"1.05", CashRounding, "1.05"},
      {"1.07", CashRounding, "1.05"},
      {"1.08", CashRounding, "1.1"},
      {"9.98", CashRounding, "10"},
      {"-9.98", CashRounding, "-10"},
      {"1.024", CashRounding, "1"},
      {"1.025", CashRounding, "1.05"},
      {"-0.02", CashRounding, "0"},
  };
  for (const auto &[value, decimals, expected] : cases)
    EXPECT_EQ(Shown(M4ValRound(V(value), decimals)), expected) << value << " to " << decimals;
  // Text could hide a sign left on zero, so the amounts themselves are compared.
  EXPECT_TRUE(M4ValRound(V("-0.004"), 2) == V("0"));
  EXPECT_TRUE(M4ValRound(Blank, 2).isBlank());
  EXPECT_TRUE(M4ValRound(Blank, CashRounding).isBlank());
}

TEST_F(Amounts, FloatingPointAndIntegers) {
  // 1e21 has 22 digits before the point, one too many, and NaN has no amount at all; both become
  // blank.
  EXPECT_EQ(Shown(RealToM4Val(1e21)), "blank");
  EXPECT_EQ(Shown(RealToM4Val(0.00000006)), "0.0000001");
  EXPECT_TRUE(RealToM4Val(-0.00000004) == V("0"));
  EXPECT_EQ(Shown(RealToM4Val(-1234567.125)), "-1234567.125");
  EXPECT_TRUE(RealToM4Val(std::numeric_limits<double>::quiet_NaN()).isBlank());
  EXPECT_EQ(M4ValToReal(V("-1.5")), -1.5);
  EXPECT_EQ(M4ValToReal(Blank), 0);
  // Decimals are cut towards zero. The smallest integer is tested because its positive counterpart
  // does not fit into 32 bits.
  EXPECT_EQ(M4ValToInt(V("-3.99")), -3);
  EXPECT_EQ(Shown(m4val(INT32_MIN)), "-2147483648");
  EXPECT_EQ(M4ValToInt(m4val(INT32_MIN)), INT32_MIN);
}

TEST_F(Amounts, AreWrittenByTheFormatSettings) {
  formats.grouping = true;
  EXPECT_EQ(M4ValToText(V("-1234.5"), 2), "-1 234.50");
  comma();
  EXPECT_EQ(M4ValToText(V("1234567.891"), 2), "1 234 567,89");
  EXPECT_EQ(M4ValToText(V("123456"), 0), "123 456");
  EXPECT_EQ(M4ValToText(0, 2), "0,00");
  EXPECT_EQ(M4ValToText(V("0.05"), 2), "0,05");
  // Writing cuts the decimals that are not asked for, so 0.5 gives "0" and 1.999 gives "1,99".
  // Whoever wants rounding must round first.
  EXPECT_EQ(M4ValToText(V("0.5"), 0), "0");
  EXPECT_EQ(M4ValToText(V("1.999"), 2), "1,99");
  EXPECT_EQ(M4ValToText(V("999999999999999999999.9999999"), 7), "999 999 999 999 999 999 999,9999999");
  EXPECT_EQ(M4ValToText(Blank, 2), "");
  EXPECT_EQ(RealToText(2.5, 1), "2,5");
  EXPECT_EQ(IntToText(INT32_MIN), "-2147483648");
}

TEST_F(Amounts, AreReadByTheFormatSettings) {
  // Reading stops at the first character that does not fit, so "12-3" gives 12 and "1,5,6" gives
  // 1.5. Text without a number is blank, not zero, and an eighth decimal is cut.
  const struct {
    const char *text, *expected;
  } cases[] = {
      {"1 234,56", "1234.56"}, {"1234.56", "1234.56"}, {"-0", "0"},     {"12-3", "12"},
      {"abc", "blank"},        {"", "blank"},          {"  - 5", "-5"}, {"1.23456789", "1.2345678"},
      {"--7", "-7"},           {"1,5,6", "1.5"},       {",5", "0.5"},   {",-5", "-0.5"},
      {"3 st", "3"},
  };
  comma();
  for (const auto &[text, expected] : cases) EXPECT_EQ(Shown(TextToM4Val(text)), expected) << text;
  // A point is otherwise read as a decimal separator even when that is set to a comma; as the
  // thousands separator it is skipped.
  formats.thousandsSeparator = ".";
  EXPECT_EQ(Shown(TextToM4Val("1.234,56")), "1234.56");

  comma();
  EXPECT_EQ(TextToInt("-1 200,9"), -1200);
  EXPECT_EQ(TextToInt("2147483647"), 2147483647);
  // One more than the largest integer gives 0 instead of wrapping round to a negative number.
  EXPECT_EQ(TextToInt("2147483648"), 0);
  EXPECT_EQ(TextToInt("99999999999999999999999999999999"), 0);
  // Real numbers may have an exponent, so this is 12.5 * 10, ended by the x. They have no
  // thousands separators: "1 234" ends at the space.
  EXPECT_EQ(TextToReal(" 12,5e1x"), 125);
  EXPECT_EQ(TextToReal("1 234"), 1);
}

TEST_F(Amounts, TheNextCode) {
  // Only the digits at the end count up. Leading zeros are lost, as 009 becomes 10, and a code
  // without digits at its end gets a 1.
  const char *const cases[][2] = {{"A009", "A10"}, {"K99", "K100"}, {"ABC", "ABC1"},
                                  {"", "1"},       {"7", "8"},      {"B0", "B1"}};
  for (const auto &[code, next] : cases) EXPECT_EQ(IncrementCodeNumber(code), next);
}

} // namespace
