// The rates that a currency has had. What an item costs at one of them has come with the item, whatever the rate of the
// document is now: nobody has typed it.
#pragma once

#include "database/records/records.h"
#include "registers/ExchRateVc.h"

template <class IsBrought> bool AtAnyRate(std::string_view currency, IsBrought isBrought) {
  if (currency.empty()) return false;
  for (const auto &known : Walk(ExchRateVc::By::CurncyCode, currency))
    if (isBrought(known->ExchRate)) return true;
  return isBrought(100); // before the first one
}
