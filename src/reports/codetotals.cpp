/*
 * Keeps three sums for each code and prints them as a line for each. Codes keep the order in which
 * they were first added, since a new one goes to the end of the list. An empty code stands for the
 * home currency and gets a label instead of its code.
 */
#include "reports/codetotals.h"

#include "texts/ReportWords.h"
#include "texts/Selections.h"

#include <algorithm>

void CodeTotals::add(std::string_view code, const Amounts &amounts) {
  auto entry = std::ranges::find(entries_, code, [](const Entry &entry) { return entry.code.view(); });
  if (entry == entries_.end()) entry = entries_.insert(entry, {.code = code});
  for (std::size_t i = 0; i < amounts.size(); i++) entry->sums[i] += amounts[i];
}

void CodeTotals::print(Report &report, int codeColumn, std::initializer_list<int> columns, bool withEmpty,
                       int before) const {
  const int homeCurrency =
      entries_.size() == 1 ? texts::ReportWords::CurrencyTotal : texts::Selections::TotalsInHomeCurrency;
  for (const auto &[code, sums] : entries_) {
    if (code.empty() && !withEmpty) continue;
    auto line = report.line();
    line.skip(before);
    if (code.empty())
      line.label(codeColumn, homeCurrency);
    else
      line.at(codeColumn, code);
    // The sums are taken in the order they were added, one for each column, so `columns` can have
    // at most three positions.
    const m4val *sum = sums.data();
    for (const int column : columns) line.right(column, *sum++);
  }
}
