// A year opens with the result of the one before in its equity, and in most programs no voucher has moved it there. An import
// keeps that as opening balances on the last day before the year, or on its first one (figures.cpp). They do not balance, so
// no program would take them as a voucher: in files they are the difference between how a year closed and how the next one
// opened.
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
