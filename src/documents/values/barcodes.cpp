#include "documents/values/barcodes.h"

#include "blocks/BankFileBlock.h"
#include "database/records/records.h"
#include "definitions/convert.h"
#include "ledger/money/paymentreferences.h"
#include "output/writer.h"

#include <string>

namespace {

bool AllDigits(std::string_view text) { return text.find_first_not_of("0123456789") == text.npos; }
// The weights of the digits are 1, 3, 1, 3 ... from the left.
char Ean13CheckDigit(std::string_view digits) {
  int sum = 0;
  for (std::size_t place = 0; const char digit : digits) sum += (digit - '0') * (place++ % 2 ? 3 : 1);
  return UpToNextTen(sum);
}

} // namespace

// ---- items ----------------------------------------------------------------------------------------------------------

str255 Code39Text(std::string_view code) { return code.empty() ? std::string() : "*" + std::string(code) + "*"; }

str255 Ean13Text(std::string_view code) {
  static constexpr const char *setsOfLeftHalf[] = {"AAAAAA", "AABABB", "AABBAB", "AABBBA", "ABAABB",
                                                   "ABBAAB", "ABBBAA", "ABABAB", "ABABBA", "ABBABA"};
  if (code.empty() || code.size() > 13 || !AllDigits(code)) return {};
  // A shorter number gets zeros in front, and a check digit at the end.
  std::string digits = ZeroFilled(code, 12);
  if (digits.size() == 12) digits += Ean13CheckDigit(digits);

  // The first digit is not printed: it decides which set of bars, A or B, each of the next six digits uses.
  const char *sets = setsOfLeftHalf[digits[0] - '0'];
  // In this font, "." and "-" are the long bars at the ends and in the middle.
  str255 text = ".";
  for (int i = 0; i < 6; i++) text += static_cast<char>(digits[1 + i] - '0' + (sets[i] == 'A' ? '0' : '@'));
  text += '-';
  for (int i = 0; i < 6; i++) text += static_cast<char>(digits[7 + i] - '0' + 'a');
  return text += '.';
}

// ---- Code 128 -------------------------------------------------------------------------------------------------------

namespace {

constexpr int firstBeyondAscii = 95, startSetC = 105;

struct Code128Face {
  unsigned char zero, beyondAscii[11], stop[2];
};

// The bar code font has other characters on other platforms. Returns those of the machine that prints.
const Code128Face &FaceOfReceiver() {
  static constexpr Code128Face own{145, {166, 171, 184, 200, 146, 148, 253, 183, 193, 205, 206}, {203, 247}},
      other{238, {239, 199, 252, 233, 226, 228, 224, 225, 231, 234, 235}, {232, 214}};
  return RepPlatformCode() == OwnPlatformCode ? own : other;
}

} // namespace

char Code128Char(int value) {
  if (value < 0 || value > startSetC) return ' ';
  if (value == 0) return static_cast<char>(FaceOfReceiver().zero);
  return static_cast<char>(value < firstBeyondAscii ? ' ' + value
                                                    : FaceOfReceiver().beyondAscii[value - firstBeyondAscii]);
}

str255 Code128Text(std::string_view digits) {
  const std::string pairs = std::string(digits) + (digits.size() % 2 ? "0" : "");
  std::string text(1, Code128Char(startSetC));
  int sum = startSetC;
  for (std::size_t i = 0; i < pairs.size(); i += 2) {
    const int value = (pairs[i] - '0') * 10 + pairs[i + 1] - '0';
    text += Code128Char(value);
    sum += value * static_cast<int>(i / 2 + 1);
  }
  text += Code128Char(sum % 103);
  return text.append(std::begin(FaceOfReceiver().stop), std::end(FaceOfReceiver().stop));
}

// ---- payments -------------------------------------------------------------------------------------------------------

str255 BankBarCode(std::string_view account, const m4val &total, std::string_view reference, const tLongDate &due) {
  constexpr std::size_t centsWidth = 8, referenceWidth = 20;
  const str255 referenceDigits = PStrRemoveSpaces(reference);
  const str255 accountDigits = BankAccountTo14Digits(account);
  if (PStrDigitsOnly(account).empty() || accountDigits.size() != 14 || total < 0) return {};
  if (!AllDigits(referenceDigits) || referenceDigits.size() > referenceWidth) return {};

  // If the amount is too large for the bar code, it contains 0, and the payer types the amount.
  const int cents = total < 1'000'000 ? M4ValToInt(M4ValTimes100(total)) : 0;
  const int date = due.year % 100 * 10000 + due.month * 100 + due.day;
  const std::string digits = "1" + accountDigits.str() + ZeroFilled(IntToText(cents), centsWidth) +
                             ZeroFilled(referenceDigits, referenceWidth) + ZeroFilled(IntToText(date), 6) + "0000";
  return Code128Text(digits + CheckDigit731(digits));
}

str255 OcrLine(std::string_view customer, std::int32_t invoice) {
  return Kid(invoice, customer) + (Settings<BankFileBlock>().OCRCheck == 1 ? ">" : "<");
}

// An order number that does not have six digits gets "-1" instead of a check digit.
str255 OrderReference(std::int32_t order) {
  std::string digits = "929" + std::to_string(order);
  digits += digits.size() == 9 ? std::string(1, CheckDigitMod10(digits)) : "-1";
  std::string grouped;
  for (std::size_t i = 0; i < digits.size(); i += 3) grouped += " " + digits.substr(i, 3);
  return grouped;
}
