// At the beginning of a fiscal year, most programs add the result of the year before to the equity, without a voucher.
// When their files are imported, this change is stored as opening balances (figures.cpp). An export does not write it
// as a voucher either: debit and credit would not be equal. It includes the change in the opening balances of the year.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "registers/AccAmountVc.h"

#include <map>
#include <string>

class MovedBetweenYears {
public:
  MovedBetweenYears();

  bool has(const AccAmountVc &amounts) const;
  m4val on(const tLongDate &day, std::string_view account) const;

private:
  std::map<tLongDate, std::map<std::string, m4val, std::less<>>> days_;
};
