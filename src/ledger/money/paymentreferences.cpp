#include "ledger/money/paymentreferences.h"

#include "blocks/BankFileBlock.h"
#include "core/characters.h"
#include "database/records/records.h"
#include "definitions/needs.h"
#include "values/Country.h"
#include "values/PaymentReferenceKind.h"

#include <algorithm>
#include <ranges>
#include <string>
#include <vector>

namespace {

// Applies the weights from the last digit to the first, and repeats them as often as needed.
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
  const auto &settings = Settings<BankFileBlock>();
  if (settings.FormatKind == PaymentReferenceKind::numberAndCustomer && customer.size() <= customerDigits)
    return invoice + ZeroFilled(customer, customerDigits);
  if (settings.FormatKind == PaymentReferenceKind::prefixAndNumber)
    return ZeroFilled(settings.RefPrefix.view().substr(0, prefixDigits), prefixDigits) +
           ZeroFilled(invoice, invoiceDigits);
  return {};
}

} // namespace

std::string ZeroFilled(std::string_view text, std::size_t width) { return PStrPadLeft(text, '0', width).str(); }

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

std::string InGroupsOfFive(std::string_view reference) {
  constexpr int group = 5;
  std::string grouped(reference);
  for (auto place = std::ssize(grouped) - group; place > 0; place -= group) grouped.insert(place, 1, ' ');
  return grouped;
}

Str<30> PaymentReference(std::int32_t invoice, std::string_view customer) {
  if (GetCountryCode() == Country::norway) return Kid(invoice, customer);
  const std::string digits = OnlyDigits(DigitsOfReference(std::to_string(invoice), customer));
  return digits.empty() ? Str<30>() : InGroupsOfFive(digits + CheckDigit731(digits));
}

std::string KidWithoutCheckDigit(std::int32_t invoice, std::string_view customer, KidForm form) {
  const std::string number = std::to_string(invoice);
  // In the short form, zeros follow the invoice number: 57 becomes 570000. Letters in the customer's code become 0.
  return OnlyDigits(form == KidForm::longOne
                        ? "9" + Settings<BankFileBlock>().OCRCode.str().substr(0, 4) +
                              ZeroFilled(customer, 9).substr(0, 9) + ZeroFilled(number, 8).substr(0, 8) + "00"
                        : std::string(customer) + (number + "000000").substr(0, 6));
}

std::string Kid(std::int32_t invoice, std::string_view customer) {
  const auto &settings = Settings<BankFileBlock>();
  const std::string digits =
      KidWithoutCheckDigit(invoice, customer, settings.OCRForm == 1 ? KidForm::longOne : KidForm::shortOne);
  return digits + (settings.OCRCheck == 1 ? CheckDigitMod11 : CheckDigitMod10)(digits);
}

bool IsValidCheckDigit731(std::string_view reference) { return EndsWith(CheckDigit731, reference); }
bool IsValidCheckDigitMod10Mod11(std::string_view reference) {
  return EndsWith(CheckDigitMod10, reference) || EndsWith(CheckDigitMod11, reference);
}

// ---- bank accounts --------------------------------------------------------------------------------------------------

namespace {

bool IsLetter(char character) { return character >= 'A' && character <= 'Z'; }

// Whether the text is a valid IBAN: a country code, two check digits and the account.
bool IsIban(std::string_view text) {
  constexpr std::size_t shortest = 15, longest = 34;
  if (text.size() < shortest || text.size() > longest || !IsLetter(text[0]) || !IsLetter(text[1])) return false;
  // To check an IBAN, its country code and check digits are moved to the end.
  const std::string turned = std::string(text.substr(4)) + std::string(text.substr(0, 4));
  int rest = 0;
  // Letters become numbers: A = 10, B = 11. The whole number modulo 97 must be 1.
  for (const char character : turned)
    rest = (IsDigit(character) ? rest * 10 + character - '0' : rest * 100 + character - 'A' + 10) % 97;
  return rest == 1;
}

std::vector<std::string> WordsInCapitals(std::string_view text) {
  const str255 capitals = UpcasePStr(text);
  std::vector<std::string> words(1);
  for (const char character : capitals.view())
    if (IsLetter(character) || IsDigit(character))
      words.back() += character;
    else if (!words.back().empty())
      words.emplace_back();
  return words;
}

} // namespace

std::string IbanIn(std::string_view text) {
  constexpr std::size_t group = 4;
  const std::vector<std::string> words = WordsInCapitals(text);
  std::string found;
  for (auto first = words.begin(); first != words.end() && found.empty(); ++first) {
    // An IBAN may be written in groups of four characters.
    std::string joined;
    for (auto word = first; word != words.end(); ++word) {
      joined += *word;
      // Checks after each word whether the IBAN is complete: the next word may no longer belong to it.
      if (IsIban(joined)) found = joined;
      if (word->size() != group) break;
    }
  }
  return found;
}

// Returns a Finnish account number with 14 digits: zeros are inserted between its two parts.
str255 BankAccountTo14Digits(std::string_view account) {
  constexpr std::size_t countryAndCheck = 4;
  if (const std::string iban = IbanIn(account); !iban.empty())
    return iban.starts_with("FI") ? iban.substr(countryAndCheck) : iban;
  const std::string digits = PStrDigitsOnly(account).str();
  // Zeros are inserted after the 6th digit of the account number, or after the 7th at some banks.
  const bool longBranch = digits.size() >= 2 && (digits[0] == '4' || digits[0] == '5' || digits.starts_with("70"));
  const std::size_t branch = longBranch ? 7 : 6;
  return PStrPadRight(digits.substr(0, branch), '0', branch).str() +
         PStrPadLeft(digits.substr(std::min(branch, digits.size())), '0', 14 - branch).str();
}
