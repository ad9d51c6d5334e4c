// Proposes today as the pay day when the user starts a payroll report or job. Clears the end date, which these jobs do
// not use: it may still have the date that was typed for another job.
#pragma once

#include "core/date.h"
#include "registers/RcVc.h"

inline void ProposePayDay(RcVc &spec) {
  spec.sStartDate = Today();
  spec.sEndDate = {};
}
