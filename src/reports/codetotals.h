// Totals by code, for example one for each currency. A report adds to them while it writes its lines, and prints them
// at its end:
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
  // Prints one line for each code, in the order in which the codes were first added. The code is at `codeColumn`, its
  // sums end at `columns`. Amounts in home currency have no code, and are only printed with `withEmpty`. In a text
  // file, `before` empty fields are written first, so that the sums are in the right columns.
  void print(Report &report, int codeColumn, std::initializer_list<int> columns, bool withEmpty, int before) const;

private:
  struct Entry {
    Str<7> code;
    Amounts sums;
  };
  std::vector<Entry> entries_;
};
