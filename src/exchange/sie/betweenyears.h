// Changes of balances between two fiscal years. Most accounting programs add the result of a year to the equity without
// a voucher. An import stores this change as account amounts (`AccAmountVc`). An export must not write it as a voucher,
// since debit and credit would not be equal. It adds the change to the opening balances of the year.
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
