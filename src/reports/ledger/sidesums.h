// Sums of debits and credits by VAT code or by account. A report adds to them while it writes its lines, and prints
// them at its end.
#pragma once

#include "ledger/books/balances.h"
#include "output/report.h"

#include <map>

class SideSums {
public:
  // Ignores amounts without a code.
  void add(std::string_view code, const DebitAndCredit &amounts);
  bool empty() const { return sums_.empty(); }

  struct Columns {
    int code, name, debit, credit;
  };
  // Prints a table with headings and totals, sorted by code.
  void printByVATCode(Report &report, const Columns &columns) const;
  void printByAccount(Report &report, const Columns &columns) const;

private:
  void print(Report &report, const Columns &columns, int heading, Str<60> (*nameOf)(std::string_view code)) const;

  std::map<std::string, DebitAndCredit, std::less<>> sums_;
};
