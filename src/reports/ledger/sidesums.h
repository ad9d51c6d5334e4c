// Debits and credits by VAT code or by account, which a report collects while it writes and prints at its end.
#pragma once

#include "ledger/books/balances.h"
#include "output/report.h"

#include <map>

class SideSums {
public:
  // What has no code is left out.
  void add(std::string_view code, const DebitAndCredit &amounts);
  bool empty() const { return sums_.empty(); }

  struct Columns {
    int code, name, debit, credit;
  };
  // A table with a heading and totals, in the order of the codes.
  void printByVATCode(Report &report, const Columns &columns) const;
  void printByAccount(Report &report, const Columns &columns) const;

private:
  void print(Report &report, const Columns &columns, int heading, Str<60> (*nameOf)(std::string_view code)) const;

  std::map<std::string, DebitAndCredit, std::less<>> sums_;
};
