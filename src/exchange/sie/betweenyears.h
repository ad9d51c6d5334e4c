// A fiscal year opens with the result of the year before in its equity, and most programs have no voucher that moves it
// there. An import keeps this as opening balances, on the last day before the year or on its first one (figures.cpp).
// They do not balance, so other programs would not accept them as a voucher. In exported files, they are the difference
// between the closing balances of one year and the opening balances of the next.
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
