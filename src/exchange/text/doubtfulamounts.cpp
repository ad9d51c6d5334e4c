/*
 * Collects amounts of money whose text has exactly three digits after a decimal comma. `add`
 * either keeps such a text with its line or, if it cannot be grouped thousands, marks its whole
 * column. `list` compares both only at the end, so the order of the lines does not matter.
 */
#include "exchange/text/doubtfulamounts.h"

#include "core/date.h"

#include <algorithm>

namespace {

// Whether the field is an amount of money. Quantities and percentages have the same field types, so they are recognised
// by the name of the field.
bool IsMoney(const FieldDesc &field) {
  // Found anywhere in the name, with matching case. A measure whose name has none of these parts
  // counts as money.
  constexpr std::string_view measures[] = {"Qty",     "Quant", "Prc",    "Pct",    "Percent", "Rate",
                                           "InStock", "Level", "Weight", "Volume", "Labels"};
  const bool isAmount = field.type == ftAmount || field.type == ftDebit || field.type == ftCredit ||
                        field.type == ftNegated || field.type == ftDec23;
  return isAmount && std::ranges::none_of(measures, [&](std::string_view measure) {
           return field.name.find(measure) != std::string::npos;
         });
}

bool AreDigits(std::string_view text) { return text.find_first_not_of("0123456789") == text.npos; }

} // namespace

void DoubtfulAmounts::add(const FieldDesc &column, std::string_view text, std::int64_t line) {
  constexpr std::size_t decimals = 3, mostBefore = 3;
  const std::string_view number = text.substr(text.starts_with('-'));
  // At least one digit has to precede the comma: for 1,250 `before` is 1, while ,500 ends here.
  if (number.size() <= decimals + 1) return;
  const std::size_t before = number.size() - decimals - 1;
  const bool hasThree =
      number[before] == ',' && AreDigits(number.substr(0, before)) && AreDigits(number.substr(before + 1));
  if (!hasThree || formats.decimalSeparator != "," || !IsMoney(column)) return;
  // The first group of grouped thousands has one to three digits and no leading zero.
  if (before > mostBefore || number.starts_with('0'))
    withThreeDecimals_.insert(&column);
  else
    amounts_.push_back({&column, std::to_string(line) + " (" + std::string(text) + ")"});
}

NameList DoubtfulAmounts::list() const {
  NameList names;
  for (const Amount &amount : amounts_)
    if (!withThreeDecimals_.contains(amount.column)) names.add(amount.name);
  return names;
}
