// At the beginning of a fiscal year, the result of the year before is added to the equity. Most programs have no
// voucher for that. So an import stores this change as opening balances, dated on the last day before the year or on
// its first day (figures.cpp). They do not balance, and other programs would not accept them as a voucher. So an
// exported file has no voucher for them, either: they are the difference between the closing balances of one year and
// the opening balances of the next.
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
