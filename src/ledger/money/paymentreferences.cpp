#include "ledger/money/paymentreferences.h"

#include "blocks/BankFileBlock.h"
#include "database/records/records.h"
#include "values/PaymentReferenceKind.h"

#include <algorithm>
#include <ranges>
#include <string>

namespace {

// The weights begin at the last digit, and again as often as needed.
template <class Count = std::identity>
int WeightedSum(std::string_view digits, std::initializer_list<int> weights, Count count = {}) {
  int sum = 0;
  for (std::size_t place = 0; const char digit : digits | std::views::reverse)
    sum += count((digit - '0') * weights.begin()[place++ % weights.size()]);
  return sum;
}

char CheckDigitMod11(std::string_view digits) { return "0-987654321"[WeightedSum(digits, {2, 3, 4, 5, 6, 7}) % 11]; }

bool EndsWith(char (*checkDigit)(std::string_view), std::string_view reference) {
  std::string digits(reference);
  std::erase(digits, ' ');
  if (digits.empty()) return true;
  const char last = digits.back();
  digits.pop_back();
  return digits.find_first_not_of("0123456789") == digits.npos && checkDigit(digits) == last;
}

std::string DigitsOfReference(const std::string &invoice, std::string_view customer) {
  constexpr std::size_t customerDigits = 8, prefixDigits = 10, invoiceDigits = 9;
  const auto padded = [](std::string_view text, std::size_t width) {
    return std::string(width - std::min(width, text.size()), '0').append(text);
  };
  const auto &settings = Settings<BankFileBlock>();
  if (settings.FormatKind == PaymentReferenceKind::numberAndCustomer && customer.size() <= customerDigits)
    return invoice + padded(customer, customerDigits);
  if (settings.FormatKind == PaymentReferenceKind::prefixAndNumber)
    return padded(settings.RefPrefix.view().substr(0, prefixDigits), prefixDigits) + padded(invoice, invoiceDigits);
  return {};
}

} // namespace

std::string OnlyDigits(std::string_view reference) {
  std::string digits(reference);
  std::ranges::replace_if(
      digits, [](char character) { return character < '0' || character > '9'; }, '0');
  return digits;
}

char UpToNextTen(int sum) { return static_cast<char>('0' + (10 - sum % 10) % 10); }

char CheckDigitMod10(std::string_view digits) {
  return UpToNextTen(WeightedSum(digits, {2, 1}, [](int product) { return product / 10 + product % 10; }));
}
char CheckDigit731(std::string_view digits) { return UpToNextTen(WeightedSum(digits, {7, 3, 1})); }

// The bank tells by its first digits how long the first part is; zeros go between the two parts.
str255 BankAccountTo14Digits(std::string_view account) {
  const std::string digits = PStrDigitsOnly(account).str();
  const bool longBranch = digits.size() >= 2 && (digits[0] == '4' || digits[0] == '5' || digits.starts_with("70"));
  const std::size_t branch = longBranch ? 7 : 6;
  return PStrPadRight(digits.substr(0, branch), '0', branch).str() +
         PStrPadLeft(digits.substr(std::min(branch, digits.size())), '0', 14 - branch).str();
}

Str<30> PaymentReference(std::int32_t invoice, std::string_view customer) {
  constexpr int group = 5;
  std::string reference = OnlyDigits(DigitsOfReference(std::to_string(invoice), customer));
  if (reference.empty()) return {};
  reference += CheckDigit731(reference);
  for (auto place = std::ssize(reference) - group; place > 0; place -= group) reference.insert(place, 1, ' ');
  return reference;
}

bool IsValidCheckDigit731(std::string_view reference) { return EndsWith(CheckDigit731, reference); }
bool IsValidCheckDigitMod10Mod11(std::string_view reference) {
  return EndsWith(CheckDigitMod10, reference) || EndsWith(CheckDigitMod11, reference);
}
