// Amounts in words, as on cheques. The words come from the language file. The country of the company decides how they
// are put together.
#include "core/characters.h"
#include "core/needs.h"
#include "definitions/needs.h"
#include "documents/values/lookups.h"
#include "ledger/money/homecurrency.h"
#include "texts/AmountsInWords.h"
#include "values/Country.h"

#include <array>
#include <optional>
#include <string>

namespace {

using namespace texts::AmountsInWords;

enum Group { units, thousands, millions, billions };
enum Form { one, few, many }; // forms of the word "thousand": some languages have three, for 1, 2 to 4, and more

// How numbers are put into words in a language.
enum class Counting {
  plain,
  compound,  // Hungarian: the numbers from 21 to 29 are single words
  thousands, // "one" and "two" have special forms before "thousand"
  endings,   // Lithuanian: "thousand" has one plural for 2 to 9, and another for 10 to 20
};

struct Digits {
  std::array<int, 4> groups{}; // 0 to 999 each: units, thousands, millions, billions
  int cents = 0;
};

std::string Word(int text) { return GetLangText(text).str(); }

// Returns the number of the language text for 21 to 29.
int TextOfTwenties(int number) {
  switch (number) {
  case 21: return TwentyOne;
  case 22: return TwentyTwo;
  case 23: return TwentyThree;
  default: return TwentyFour + number - 24;
  }
}

std::string NumberWords(int number, Counting counting) {
  const std::string hundreds = number >= 100 ? Word(OneHundred + number / 100 - 1) : "";
  int rest = number % 100;
  if (counting == Counting::compound && rest > 20 && rest < 30) return hundreds + Word(TextOfTwenties(rest));
  const std::string tens = rest >= 20 ? Word(Twenty + rest / 10 - 2) : "";
  if (rest >= 20) rest %= 10;
  if (rest == 0) return hundreds + tens;
  return hundreds + tens + Word((counting == Counting::thousands && rest <= 2 ? OneThousand : One) + rest - 1);
}

Form FormAfter(int number, Group group, Counting counting) {
  const int last = number % 10;
  if (number / 10 % 10 == 1) return many;
  const bool goesByLastDigit = group == thousands && (counting == Counting::thousands || counting == Counting::endings);
  if (goesByLastDigit ? last == 1 : number == 1) return one;
  return last >= 2 && (last <= 4 || counting == Counting::endings) ? few : many;
}

std::string GroupWords(const Digits &digits, Group group, Counting counting) {
  static constexpr int names[] = {0, ThousandOne, MillionOne, BillionOne};
  const int number = digits.groups[group];
  if (number == 0) return {};
  const std::string words = NumberWords(number, counting);
  return group == units ? words : words + Word(names[group] + FormAfter(number, group, counting));
}

std::string WholeWords(const Digits &digits, Counting counting = Counting::plain) {
  std::string words;
  for (const Group group : {billions, millions, thousands, units})
    words +=
        GroupWords(digits, group, counting == Counting::thousands && group != thousands ? Counting::plain : counting);
  return words;
}

std::string Capitalised(std::string words) {
  if (!words.empty()) words[0] = static_cast<char>(characters.capitals[static_cast<unsigned char>(words[0])]);
  return words;
}
std::string TwoDigits(int number) { return PStrPadLeft(std::to_string(number), '0', 2).str(); }

// ---- the countries --------------------------------------------------------------------------------------------------

std::string WithCents(const Digits &digits, Counting counting) {
  return Capitalised(WholeWords(digits, counting)) + Word(And) + TwoDigits(digits.cents) + Word(Hundredths);
}

// Above 2000, Hungarian writes a hyphen after the thousands. Amounts in forint have no decimals.
std::string InHungary(const Digits &digits, const std::string &currency) {
  const bool above2000 = digits.groups[thousands] * 1000 + digits.groups[units] > 2000;
  std::string words;
  for (const Group group : {billions, millions, thousands})
    if (digits.groups[group])
      words += GroupWords(digits, group, Counting::compound) + (group != thousands || above2000 ? "-" : "");
  words = Capitalised(words + GroupWords(digits, units, Counting::compound));
  if (currency == "HUF") return words + " Forint";
  return words + " " + currency + " " + Word(And) + TwoDigits(digits.cents) + Word(Hundredths);
}

std::string InEstonia(const Digits &digits, const std::string &currency, bool secondForm) {
  return (secondForm ? "" : currency + " ") + WholeWords(digits) + (secondForm ? " " + currency + " " : " ja ") +
         std::to_string(digits.cents) + " senti";
}

std::string InLatvia(const Digits &digits, const std::string &currency) {
  return Capitalised(WholeWords(digits)) + " " + (currency == "EUR" ? "eiro" : currency) + " " +
         TwoDigits(digits.cents) + " centi";
}

// The words contain blanks at their beginning or end. Removes double blanks, and blanks in front of a hyphen.
str255 WithSingleBlanks(std::string_view words) {
  std::string text;
  for (const char character : words) {
    if (text.ends_with(' ') && character == '-') text.pop_back();
    if (character != ' ' || (!text.empty() && text.back() != ' ')) text += character;
  }
  return text;
}

// Returns nothing for amounts from 10^12 on, as there is no word for the next group of digits.
std::optional<Digits> DigitsOf(const m4val &amount) {
  if (M4ValAbs(amount) >= m4val(1'000'000'000'000L)) return {};
  long cents = 0;
  for (const char digit : M4ValToText(amount, 2).str())
    if (digit >= '0' && digit <= '9') cents = cents * 10 + digit - '0';
  Digits digits{.cents = static_cast<int>(cents % 100)};
  for (long whole = cents / 100; int &group : digits.groups) {
    group = static_cast<int>(whole % 1000);
    whole /= 1000;
  }
  return digits;
}

std::string InWords(const Digits &digits, int country, const std::string &currency) {
  switch (country) {
  case Country::lithuania: return WithCents(digits, Counting::endings);
  case Country::poland: return WholeWords(digits) + Word(And) + std::to_string(digits.cents) + "/100";
  case Country::hungary: return InHungary(digits, currency);
  case Country::estonia: return InEstonia(digits, currency, false);
  case Country::latvia: return InLatvia(digits, currency);
  default: return WithCents(digits, Counting::thousands);
  }
}

} // namespace

// A negative amount gives the same words as a positive one.
str255 AmountInWords(const m4val &amount, FieldType type, std::string_view ofDocument) {
  const int country = GetCountryCode();
  const std::string currency(CurrencyOrHome(ofDocument));
  const auto digits = DigitsOf(amount);
  if (!digits || amount.isBlank()) return {};
  if (country == Country::estonia && type == ftDec3) return WithSingleBlanks(InEstonia(*digits, currency, true));
  return type == ftAmount ? WithSingleBlanks(InWords(*digits, country, currency)) : str255();
}

str255 AmountInWords(const m4val &amount, FieldType type) { return AmountInWords(amount, type, {}); }
