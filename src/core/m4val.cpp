#include "core/m4val.h"

#include "core/date.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <utility>

// To calculate with a value, all of its 28 digits are put into one integer of 128 bits, in one of two forms. For 1.5:
//   digits  0x15000000: four bits for each decimal digit, as in the stored value. Used to add and subtract.
//   units   15'000'000: the value in units of 10^-7, as an ordinary integer. Used to multiply and divide.
static_assert(std::endian::native == std::endian::little);

namespace {

using uint128 = unsigned __int128;
using std::uint64_t;

constexpr int Decimals = 7, Places = 28;
constexpr uint128 One = 1;
constexpr uint128 AllPlaces = (One << 4 * Places) - 1;
constexpr uint128 SignBit = One << 127;
// A value has four bits for each decimal digit. In a blank value, one of the digits is 15.
constexpr uint128 BlankDigit = uint128(15) << 16;
constexpr uint64_t UnitsPerOne = 10'000'000;
constexpr uint64_t Ten16 = 10'000'000'000'000'000;
constexpr uint128 TooManyUnits = uint128(Ten16) * 1'000'000'000'000; // 10^28

std::uint32_t overflows = 0;

constexpr uint128 EachPlace(uint128 digit) { return AllPlaces / 15 * digit; }

uint128 Load(const m4val &value) { return std::bit_cast<uint128>(value.bytes); }
m4val Store(uint128 bits) {
  m4val value;
  value.bytes = std::bit_cast<std::array<std::uint8_t, 16>>(bits);
  return value;
}

bool IsBlank(uint128 bits) { return (bits >> 17 & 7) == 7; }
uint128 DigitsOf(uint128 bits) { return IsBlank(bits) ? 0 : bits & AllPlaces; }
uint128 DigitsOf(const m4val &value) { return DigitsOf(Load(value)); }
m4val FromDigits(uint128 digits, bool negative) { return Store(negative && digits ? digits | SignBit : digits); }

// ---- adding and subtracting digits ----------------------------------------------------------------------

// Adds two numbers that have four bits for each decimal digit.
uint128 AddDigits(uint128 a, uint128 b) {
  // Adds 6 to each four-bit digit, so that it carries at 10 instead of 16.
  const uint128 filled = a + EachPlace(6);
  const uint128 sum = filled + b;
  if (sum > AllPlaces) overflows++;
  // Takes the added 6 away again from the digits that did not carry.
  const uint128 noCarry = ~(sum ^ filled ^ b) & EachPlace(1) << 4;
  return (sum - (noCarry >> 2 | noCarry >> 3)) & AllPlaces;
}

// Subtracts two numbers that have four bits for each decimal digit; `a` must not be smaller than `b`.
uint128 SubtractDigits(uint128 a, uint128 b) {
  const uint128 difference = a - b;
  // Each digit has four bits. If it borrows from the next one, it gets 16 instead of 10, so 6 must be taken away again.
  const uint128 borrowed = (difference ^ a ^ b) & EachPlace(1) << 4;
  return difference - (borrowed >> 2 | borrowed >> 3);
}

m4val Sum(const m4val &a, const m4val &b, uint128 signOfB) {
  const uint128 bitsA = Load(a), bitsB = Load(b) ^ signOfB;
  const uint128 digitsA = DigitsOf(bitsA), digitsB = DigitsOf(bitsB);
  const bool negativeA = bitsA >> 127, negativeB = bitsB >> 127;
  if (negativeA == negativeB) return FromDigits(AddDigits(digitsA, digitsB), negativeA);
  if (digitsA >= digitsB) return FromDigits(SubtractDigits(digitsA, digitsB), negativeA);
  return FromDigits(SubtractDigits(digitsB, digitsA), negativeB);
}

// ---- digits and units ---------------------------------------------------------------------------------------

// Joins 16 digits to a binary number: neighbours to pairs, the pairs to fours, and so on.
uint64_t UnitsFrom16(uint64_t digits) {
  const auto join = [&](uint64_t mask, int bits, uint64_t factor) {
    digits = (digits & mask) + factor * (digits >> bits & mask);
  };
  join(0x0F0F0F0F0F0F0F0F, 4, 10);
  join(0x00FF00FF00FF00FF, 8, 100);
  join(0x0000FFFF0000FFFF, 16, 10'000);
  join(0x00000000FFFFFFFF, 32, 100'000'000);
  return digits;
}

uint128 UnitsFrom(uint128 digits) {
  const auto high = static_cast<uint64_t>(digits >> 64);
  return UnitsFrom16(static_cast<uint64_t>(digits)) + (high ? uint128(Ten16) * UnitsFrom16(high) : 0);
}
uint128 UnitsOf(const m4val &value) { return UnitsFrom(DigitsOf(value)); }

// Splits a number below 10^8 into its decimal digits, of four bits each: first into halves, then into pairs, then into
// digits.
uint64_t DigitsFrom8(uint64_t number) {
  number += number / 10'000 * ((uint64_t(1) << 32) - 10'000);
  number += (number * 5'243 >> 19 & 0x0000007F0000007F) * ((1 << 16) - 100);
  number += (number * 103 >> 10 & 0x000F000F000F000F) * (16 - 10);
  number = (number | number >> 8) & 0x0000FFFF0000FFFF;
  return (number | number >> 16) & 0xFFFFFFFF;
}
uint64_t DigitsFrom16(uint64_t number) {
  return DigitsFrom8(number % 100'000'000) | DigitsFrom8(number / 100'000'000) << 32;
}

// Returns a blank value if the number has more than 28 digits.
m4val FromUnits(uint128 units, bool negative) {
  if (units < Ten16) return FromDigits(DigitsFrom16(static_cast<uint64_t>(units)), negative);
  if (units >= TooManyUnits) return overflows++, m4val::blank();
  const auto high = static_cast<uint64_t>(units / Ten16), low = static_cast<uint64_t>(units - high * uint128(Ten16));
  return FromDigits(uint128(DigitsFrom16(high)) << 64 | DigitsFrom16(low), negative);
}

// ---- multiplying and dividing units ---------------------------------------------------------------------------

struct Quotient {
  uint128 whole, rest, divisor;
  uint128 rounded() const { return whole + (rest >= divisor - rest); }
};

// a * b / divisor, exact although the product may need 256 bits. The divisor is below 2^127.
Quotient MultiplyDivide(uint128 a, uint128 b, uint128 divisor) {
  uint128 product;
  if (!__builtin_mul_overflow(a, b, &product)) {
    const uint128 whole = product / divisor;
    return {whole, product - whole * divisor, divisor};
  }

  const auto half = [](uint128 number, int upper) -> uint128 { return static_cast<uint64_t>(number >> 64 * upper); };
  const uint128 lowest = half(a, 0) * half(b, 0);
  const uint128 middle = half(a, 1) * half(b, 0) + half(lowest, 1);
  const uint128 middle2 = half(a, 0) * half(b, 1) + half(middle, 0);
  uint128 high = half(a, 1) * half(b, 1) + half(middle, 1) + half(middle2, 1);
  uint128 low = middle2 << 64 | half(lowest, 0);
  if (high >= divisor) return {TooManyUnits, 0, divisor};
  for (int bit = 0; bit < 128; bit++) {
    high = high << 1 | low >> 127;
    low <<= 1;
    if (high >= divisor) high -= divisor, low |= 1;
  }
  return {low, high, divisor};
}

// ---- reading -----------------------------------------------------------------------------------------------------

struct ScannedNumber {
  uint128 digits = 0;
  int taken = 0;
  bool negative = false, tooLarge = false;
  char next = '0'; // the first decimal that was cut off
};

int Character(const Str<1> &separator) { return separator.empty() ? -1 : static_cast<unsigned char>(separator[0]); }

// Reads up to the first character that cannot belong to the number. Ignores digits after the last wanted decimal.
ScannedNumber ScanNumber(std::string_view text, int decimals, int point, int thousands) {
  ScannedNumber number;
  int decimalsSeen = -1; // -1: still before the point
  const auto add = [&](unsigned digit) {
    number.tooLarge |= number.digits >> 4 * (Places - 1) != 0;
    number.digits = number.digits << 4 | digit;
  };
  for (const unsigned char character : text) {
    if (character >= '0' && character <= '9') {
      if (decimalsSeen < decimals)
        add(character - '0'), number.taken++;
      else if (decimalsSeen == decimals)
        number.next = static_cast<char>(character);
      if (decimalsSeen >= 0) decimalsSeen++;
    } else if (character == point || (character == '.' && thousands != '.')) {
      if (decimalsSeen >= 0) break;
      decimalsSeen = 0;
    } else if (character == thousands || (character == ' ' && !number.taken)) {
      continue;
    } else if (character == '-' && !number.taken) {
      number.negative = true;
    } else {
      break;
    }
  }
  for (int seen = std::max(decimalsSeen, 0); seen < decimals; seen++) add(0);
  return number;
}

} // namespace

// ---- making ---------------------------------------------------------------------------------------------------------

m4val::m4val(int number) : m4val(static_cast<long>(number)) {}
m4val::m4val(long number) {
  const uint64_t magnitude = number < 0 ? -static_cast<uint64_t>(number) : static_cast<uint64_t>(number);
  *this = FromUnits(uint128(magnitude) * UnitsPerOne, number < 0);
}
m4val::m4val(double number) { *this = RealToM4Val(number); }
m4val::m4val(std::string_view literal) {
  const ScannedNumber number = ScanNumber(literal, Decimals, '.', -1);
  *this = number.taken && !number.tooLarge ? FromDigits(number.digits, number.negative) : blank();
}

m4val m4val::blank() { return Store(BlankDigit); }
bool m4val::isBlank() const { return IsBlank(Load(*this)); }
bool m4val::isZero() const { return DigitsOf(*this) == 0; }

// ---- comparing ------------------------------------------------------------------------------------------------------

bool operator==(const m4val &a, const m4val &b) { return a.isBlank() ? b.isBlank() : a.bytes == b.bytes; }

std::weak_ordering operator<=>(const m4val &a, const m4val &b) {
  const uint128 digitsA = DigitsOf(a), digitsB = DigitsOf(b);
  const bool negativeA = a.isNegative() && digitsA, negativeB = b.isNegative() && digitsB;
  if (negativeA != negativeB) return negativeB <=> negativeA;
  return negativeA ? digitsB <=> digitsA : digitsA <=> digitsB;
}

bool M4ValEqual(const m4val &a, const m4val &b) { return a == b; }
int M4ValCompare(const m4val &a, const m4val &b) {
  const auto order = a <=> b;
  return order < 0 ? -1 : order > 0;
}
int M4ValSign(const m4val &a) { return a.isZero() ? 0 : a.isNegative() ? -1 : 1; }
m4val M4ValMin(const m4val &a, const m4val &b) { return a < b ? a : b; }

// ---- arithmetic -----------------------------------------------------------------------------------------------------

std::uint32_t M4ValOverflows() { return overflows; }

m4val M4ValAdd(const m4val &a, const m4val &b) { return Sum(a, b, 0); }
m4val M4ValSub(const m4val &a, const m4val &b) { return Sum(a, b, SignBit); }
m4val M4ValNegate(const m4val &a) { return a.isBlank() ? a : FromDigits(DigitsOf(a), !a.isNegative()); }
m4val M4ValAbs(const m4val &a) { return Store(Load(a) & ~SignBit); }
m4val M4ValTimes100(const m4val &a) {
  if (DigitsOf(a) << 8 > AllPlaces) overflows++;
  return FromDigits(DigitsOf(a) << 8 & AllPlaces, a.isNegative());
}
m4val M4ValDiv100(const m4val &a) { return FromDigits(DigitsOf(a) >> 8, a.isNegative()); }

m4val M4ValMul(const m4val &a, const m4val &b) {
  if (a.isBlank() && b.isBlank()) return m4val::blank();
  return FromUnits(MultiplyDivide(UnitsOf(a), UnitsOf(b), UnitsPerOne).rounded(), a.isNegative() != b.isNegative());
}

m4val M4ValDiv(const m4val &a, const m4val &b) {
  if (b.isZero()) return m4val::blank();
  return FromUnits(MultiplyDivide(UnitsOf(a), UnitsPerOne, UnitsOf(b)).rounded(), a.isNegative() != b.isNegative());
}

m4val operator+(const m4val &a, const m4val &b) { return M4ValAdd(a, b); }
m4val operator-(const m4val &a, const m4val &b) { return M4ValSub(a, b); }
m4val operator*(const m4val &a, const m4val &b) { return M4ValMul(a, b); }
m4val operator/(const m4val &a, const m4val &b) { return M4ValDiv(a, b); }
m4val operator-(const m4val &a) { return M4ValNegate(a); }

// ---- rounding -------------------------------------------------------------------------------------------------------

static m4val RoundForCash(const m4val &a) {
  const m4val cents = M4ValRound(a, 2);
  const uint128 digits = DigitsOf(cents);
  const int hundredths = static_cast<int>(digits >> 4 * (Decimals - 2) & 15);
  const uint128 tens = digits >> 4 * (Decimals - 1) << 4 * (Decimals - 1);
  if (hundredths <= 2) return FromDigits(tens, cents.isNegative());
  if (hundredths <= 7) return FromDigits(tens | uint128(5) << 4 * (Decimals - 2), cents.isNegative());
  return FromDigits(AddDigits(tens, One << 4 * (Decimals - 1)), cents.isNegative());
}

m4val M4ValRound(const m4val &a, int decimals) {
  if (a.isBlank()) return a;
  if (decimals == CashRounding) return RoundForCash(a);
  const uint128 digits = DigitsOf(a);
  // If the caller asks for 3 or more decimals, the value is not rounded. It is only cut off after the fifth decimal.
  if (decimals >= 3) return FromDigits(digits >> 8 << 8, a.isNegative());
  const int dropped = Decimals - decimals;
  if (dropped > Places) return {};
  uint128 kept = digits >> 4 * dropped << 4 * dropped;
  if ((digits >> 4 * (dropped - 1) & 15) >= 5) kept = AddDigits(kept, One << 4 * dropped);
  return FromDigits(kept, a.isNegative());
}

// ---- percentages ----------------------------------------------------------------------------------------------------

m4val M4ValPercentOf(const m4val &percentage, const m4val &amount, int decimals) {
  if (amount.isBlank()) return amount;
  const m4val product = amount * percentage;
  return product.isBlank() ? product : M4ValRound(M4ValDiv100(product), decimals);
}

// Calculates a * b / c, less a discount of d per cent. Only the division at the end can round. The bool is true if the
// result is negative.
static std::pair<Quotient, bool> Discounted(const m4val &a, const m4val &b, const m4val &c, const m4val &d) {
  constexpr uint128 hundred = 100 * UnitsPerOne;
  uint128 factor = UnitsOf(a), divisor = c.isZero() ? UnitsPerOne : UnitsOf(c);
  if (const uint128 discount = UnitsOf(d); discount && discount <= hundred) {
    factor *= d.isNegative() ? hundred + discount : hundred - discount;
    divisor *= hundred;
  }
  const bool negative = a.isNegative() ^ b.isNegative() ^ (!c.isZero() && c.isNegative());
  return {MultiplyDivide(factor, UnitsOf(b), divisor), negative};
}

m4val M4ValMulDivDisc2(const m4val &a, const m4val &b, const m4val &c, const m4val &d) {
  const auto [quotient, negative] = Discounted(a, b, c, d);
  return M4ValRound(FromUnits(quotient.whole, negative), 2);
}
m4val M4ValMulDivDisc(const m4val &a, const m4val &b, const m4val &c, const m4val &d) {
  const auto [quotient, negative] = Discounted(a, b, c, d);
  return FromUnits(quotient.rounded(), negative);
}

// ---- floating point -------------------------------------------------------------------------------------------------

// Converts the shortest decimal number that this floating-point number stands for. So 1.005 stays 1.005, although its
// binary value is a little smaller.
m4val RealToM4Val(double number) {
  if (!(std::abs(number) < 1e21)) return m4val::blank();
  char text[400];
  const auto end = std::to_chars(text, std::end(text), number, std::chars_format::fixed).ptr;
  const ScannedNumber scanned = ScanNumber({text, end}, Decimals, '.', -1);
  const uint128 digits = scanned.next >= '5' ? AddDigits(scanned.digits, 1) : scanned.digits;
  return FromDigits(digits, scanned.negative);
}

double M4ValToReal(const m4val &a) {
  const double magnitude = static_cast<double>(static_cast<long double>(UnitsOf(a)) / UnitsPerOne);
  return a.isNegative() ? -magnitude : magnitude;
}

std::int32_t M4ValToInt(const m4val &a) {
  const auto magnitude = static_cast<std::int64_t>(std::min<uint128>(UnitsOf(a) / UnitsPerOne, One << 31));
  return static_cast<std::int32_t>(
      std::clamp<std::int64_t>(a.isNegative() ? -magnitude : magnitude, INT32_MIN, INT32_MAX));
}

// ---- texts ----------------------------------------------------------------------------------------------------------

str255 M4ValToText(const m4val &a, int decimals) {
  if (a.isBlank()) return {};
  uint128 digits = DigitsOf(a);
  decimals = std::clamp(decimals, 0, Decimals);
  digits >>= 4 * (Decimals - decimals);
  char text[2 * Places], *begin = std::end(text); // written from the end
  const auto addDigit = [&] {
    *--begin = static_cast<char>('0' + (digits & 15));
    digits >>= 4;
  };
  const auto addSeparator = [&](const Str<1> &separator) {
    if (!separator.empty()) *--begin = separator[0];
  };
  for (int place = 0; place < decimals; place++) addDigit();
  if (decimals > 0) addSeparator(formats.decimalSeparator);
  addDigit();
  for (int place = 1; digits; place++) {
    if (formats.grouping && place % 3 == 0) addSeparator(formats.thousandsSeparator);
    addDigit();
  }
  if (a.isNegative()) *--begin = '-';
  return std::string_view(begin, std::end(text));
}

m4val TextToM4Val(std::string_view text) {
  const auto number =
      ScanNumber(text, Decimals, Character(formats.decimalSeparator), Character(formats.thousandsSeparator));
  return number.taken && !number.tooLarge ? FromDigits(number.digits, number.negative) : m4val::blank();
}

str255 IntToText(std::int32_t number) {
  char text[12];
  return std::string_view(text, std::to_chars(text, std::end(text), number).ptr);
}

std::int32_t TextToInt(std::string_view text) {
  const auto number = ScanNumber(text, 0, Character(formats.decimalSeparator), Character(formats.thousandsSeparator));
  const uint128 magnitude = UnitsFrom(number.digits);
  if (number.tooLarge || magnitude > (One << 31) - !number.negative) return 0;
  const auto value = static_cast<std::int64_t>(magnitude);
  return static_cast<std::int32_t>(number.negative ? -value : value);
}

str255 RealToText(double number, int decimals) { return M4ValToText(RealToM4Val(number), decimals); }

double TextToReal(std::string_view text) {
  std::string plain(text.substr(std::min(text.find_first_not_of(' '), text.size())));
  if (!formats.decimalSeparator.empty()) std::replace(plain.begin(), plain.end(), formats.decimalSeparator[0], '.');
  const char *begin = plain.data(), *end = begin + plain.size();
  if (plain.starts_with('+')) begin++;
  double number = 0;
  std::from_chars(begin, end, number);
  return std::isfinite(number) ? number : 0; // from_chars also reads "inf" and "nan"
}

str255 IncrementCodeNumber(std::string_view code) {
  const std::size_t prefix = code.find_last_not_of("0123456789") + 1;
  std::string number(code.substr(std::min(code.find_first_not_of('0', prefix), code.size())));
  std::size_t place = number.size();
  while (place && number[place - 1] == '9') number[--place] = '0';
  if (place)
    number[place - 1]++;
  else
    number.insert(0, 1, '1');
  str255 next = code.substr(0, prefix);
  next += number;
  return next;
}
