// Totals by code, such as those of each currency, which a report collects while it writes and prints at its end:
//
//   CodeTotals totals;
//   ...
//     totals.add(invoice->CurncyCode, {invoice->Sum, invoice->VAT});
//   totals.print(report, 100, {3, 4}, true, 1);
#pragma once

#include "output/report.h"

#include <vector>

class CodeTotals {
public:
  using Amounts = std::array<m4val, 3>;

  void add(std::string_view code, const Amounts &amounts);
  // A line for each code, in the order in which they first came: the code at its column and the sums ending at theirs.
  // Without a code stands what is in home currency; `withEmpty` prints that, too. So many columns come before the code.
  void print(Report &report, int codeColumn, std::initializer_list<int> columns, bool withEmpty, int before) const;

private:
  struct Entry {
    Str<7> code;
    Amounts sums;
  };
  std::vector<Entry> entries_;
};
