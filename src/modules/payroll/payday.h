// Proposes today as the pay day, and clears the end date. The jobs of a pay day have no end date, and the end date of
// another job could lie before the pay day.
#pragma once

#include "core/date.h"
#include "registers/RcVc.h"

inline void ProposePayDay(RcVc &spec) {
  spec.sStartDate = Today();
  spec.sEndDate = {};
}
