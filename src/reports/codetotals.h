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
  // Prints one line for each code, in the order in which the codes were first added: the code at `codeColumn`, and its
  // sums ending at `columns`. An empty code means home currency, and is printed only with `withEmpty`. `before` is the
  // number of empty columns before the code: they keep the columns of a text file in line.
  void print(Report &report, int codeColumn, std::initializer_list<int> columns, bool withEmpty, int before) const;

private:
  struct Entry {
    Str<7> code;
    Amounts sums;
  };
  std::vector<Entry> entries_;
};
