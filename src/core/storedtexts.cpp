#include "core/storedtexts.h"

#include "core/date.h"

#include <algorithm>

namespace {

constexpr std::string_view separators = ".,";
constexpr std::string_view gaps = " '\xA0"; // separators of thousands in some countries

bool IsGap(char character) {
  return gaps.find(character) != gaps.npos || formats.thousandsSeparator == std::string_view(&character, 1);
}

struct Number {
  std::string whole, decimals; // the digits before and after the separator
  char separator = 0;          // the decimal separator; 0: none

  std::string text(char point) const { return decimals.empty() ? whole : whole + point + decimals; }
  // True if a comma or point may be a thousands separator: 24,500 can mean 24.5 or 24500. False for 0,500 and 1234,500,
  // where it can only be the decimal separator.
  bool couldPartThousands() const {
    return decimals.size() == 3 && !whole.empty() && whole.size() <= 3 && whole.front() != '0';
  }
};

Number NumberIn(std::string_view text) {
  const auto digitsOf = [](std::string_view part) {
    std::string digits;
    std::ranges::copy_if(part, std::back_inserter(digits), IsDigit);
    return digits;
  };
  const std::size_t last = text.find_last_of(separators);
  // A separator that occurs twice cannot be the decimal separator: 1.234.567.
  if (last == text.npos || text.find(text[last]) != last) return {digitsOf(text)};
  const Number number = {digitsOf(text.substr(0, last)), digitsOf(text.substr(last + 1)), text[last]};
  // The company's thousands separator with three digits behind it separates thousands: 24,500.
  const bool isTodays = formats.thousandsSeparator == text.substr(last, 1);
  return isTodays && number.couldPartThousands() ? Number{number.whole + number.decimals} : number;
}

} // namespace

std::size_t StoredNumberLength(std::string_view text) {
  std::size_t length = 0;
  bool hasDigit = false;
  for (; length < text.size(); length++) {
    const char character = text[length];
    const bool partsDigits = hasDigit && IsGap(character) && length + 1 < text.size() && IsDigit(text[length + 1]);
    if (!IsDigit(character) && separators.find(character) == separators.npos && !partsDigits) break;
    hasDigit |= IsDigit(character);
  }
  return hasDigit ? length : 0;
}

m4val StoredAmount(std::string_view text) {
  const std::size_t begin = std::min(text.find_first_not_of(" -+"), text.size());
  const bool isNegative = text.substr(0, begin).find('-') != text.npos;
  text.remove_prefix(begin);
  const std::size_t length = StoredNumberLength(text);
  if (length == 0) return m4val::blank();
  const m4val amount(std::string_view(NumberIn(text.substr(0, length)).text('.')));
  return isNegative ? -amount : amount;
}

str255 TextToStore(std::string_view text) {
  std::string stored;
  while (!text.empty()) {
    const std::size_t length = StoredNumberLength(text);
    if (length == 0) {
      stored += text.front();
      text.remove_prefix(1);
      continue;
    }
    Number number = NumberIn(text.substr(0, length));
    // Here 24,500 means 24.5, but it could later be read as 24500. So a fourth decimal is added: 24,5000.
    if (number.couldPartThousands()) number.decimals += '0';
    stored += number.text(number.separator);
    text.remove_prefix(length);
  }
  return stored;
}
