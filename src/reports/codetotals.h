// Totals by code, for example one for each currency. A report adds to them while it writes its lines, and prints them
// at its end:
//
//   CodeTotals totals;
//   ...
//     totals.add(invoice->CurncyCode, {invoice->Sum, invoice->VAT});
//   totals.print(report, ...);    prints a line for each currency
#pragma once

#include "output/report.h"

#include <vector>

class CodeTotals {
public:
  using Amounts = std::array<m4val, 3>;

  void add(std::string_view code, const Amounts &amounts);
  // Prints a line for each code, for example: one for USD, one for SEK, and, if `withEmpty` is true, one for the home
  // currency, whose code is empty. In a text file, each line begins with `before` empty fields.
  void print(Report &report, int codeColumn, std::initializer_list<int> columns, bool withEmpty, int before) const;

private:
  struct Entry {
    Str<7> code;
    Amounts sums;
  };
  std::vector<Entry> entries_;
};
