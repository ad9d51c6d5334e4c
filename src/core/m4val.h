// m4val: amounts, quantities, prices, rates.
//
// 28 decimal digits, 7 of them behind the point. Each byte has two digits, the lowest digits come first, and the top
// bit of the last byte is the sign. Adding and subtracting are exact; multiplying and dividing round half away from
// zero at the seventh decimal.
//
// A value can be blank: nothing was entered. A blank value is not equal to zero, but sums count it as zero.
#pragma once

#include "core/text.h"

#include <array>
#include <compare>
#include <cstdint>

struct alignas(4) m4val {
  std::array<std::uint8_t, 16> bytes{};

  m4val() = default; // zero
  m4val(int number);
  m4val(long number);
  explicit m4val(double number);            // blank from 10^21 on
  explicit m4val(std::string_view literal); // always with a decimal point, such as "1234.56"

  static m4val blank();
  bool isBlank() const;
  bool isZero() const; // also true for a blank value
  bool isNegative() const { return bytes[15] & 0x80; }

  // A blank value equals only another blank value, not zero.
  friend bool operator==(const m4val &a, const m4val &b);
  // Compares the values: -2 is less than 1. A blank value counts as zero.
  friend std::weak_ordering operator<=>(const m4val &a, const m4val &b);
};

m4val operator+(const m4val &a, const m4val &b);
m4val operator-(const m4val &a, const m4val &b);
m4val operator*(const m4val &a, const m4val &b);
m4val operator/(const m4val &a, const m4val &b); // blank when b is zero or blank
m4val operator-(const m4val &a);
inline m4val &operator+=(m4val &a, const m4val &b) { return a = a + b; }
inline m4val &operator-=(m4val &a, const m4val &b) { return a = a - b; }

// ---- the operators above as functions, and more of them ------------------------------------------------------

bool M4ValEqual(const m4val &a, const m4val &b);
int M4ValCompare(const m4val &a, const m4val &b); // -1, 0 or 1; blank counts as zero
int M4ValSign(const m4val &a);
m4val M4ValMin(const m4val &a, const m4val &b);

m4val M4ValAdd(const m4val &a, const m4val &b); // blank counts as zero; the result is never blank
m4val M4ValSub(const m4val &a, const m4val &b);
m4val M4ValNegate(const m4val &a);
m4val M4ValAbs(const m4val &a);
m4val M4ValTimes100(const m4val &a);
m4val M4ValDiv100(const m4val &a);
m4val M4ValMul(const m4val &a, const m4val &b);
m4val M4ValDiv(const m4val &a, const m4val &b);
// Rounds to 2 decimals or fewer, half away from zero. RoundToDecimals (rounding.h) can round to more.
m4val M4ValRound(const m4val &a, int decimals);
// Passed as `decimals`: rounds to the nearest 0.05.
constexpr int CashRounding = 10;
m4val M4ValPercentOf(const m4val &percentage, const m4val &amount, int decimals = 2); // blank when the amount is blank
// a * b / c, less a discount of d per cent. If c is blank or zero, does not divide. If d is not from -100 to 100,
// ignores the discount.
m4val M4ValMulDivDisc2(const m4val &a, const m4val &b, const m4val &c, const m4val &d); // rounded to 2 decimals
m4val M4ValMulDivDisc(const m4val &a, const m4val &b, const m4val &c, const m4val &d);  // rounded to 7 decimals

// How many results since the program started were too large (10^21 or more). A sum that is too large loses its highest
// digit; a product becomes blank.
std::uint32_t M4ValOverflows();

m4val RealToM4Val(double number); // blank from 10^21 on
double M4ValToReal(const m4val &a);
std::int32_t M4ValToInt(const m4val &a); // cuts off the decimals

// ---- texts, by the format settings ---------------------------------------------------------------------------

str255 M4ValToText(const m4val &a, int decimals); // cuts off the decimals, does not round
m4val TextToM4Val(std::string_view text);         // blank when the text has no digit
str255 IntToText(std::int32_t number);
std::int32_t TextToInt(std::string_view text);
str255 RealToText(double number, int decimals);
double TextToReal(std::string_view text);
str255 IncrementCodeNumber(std::string_view code); // A7 gives A8, ABC gives ABC1, A009 gives A10, not A010
