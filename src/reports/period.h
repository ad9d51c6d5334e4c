// The period of a report, and the fiscal year that it lies in. What the dispatcher asks before every run, CheckReportPeriod
// and CheckRunPeriod, and YearToDateStart stand in output/needs.h.
#pragma once

#include "database/records/rules.h"
#include "registers/RcVc.h"

// ---- what can be run: `.check` of a run (output/runs.h) ---------------------------------------------------------------

// Shows the message; the field is the one to go to.
template <class Field> bool Refuse(int message, Field RcVc::*field) {
  SetFieldError(message, field);
  return false;
}
inline bool Refuse(int message) {
  ShowLangMessage(message);
  return false;
}

bool CoversWholeMonths(const RcVc &spec);

// ---- dates ----------------------------------------------------------------------------------------------------------

// Of the last fiscal year that has begun on the day; empty when none has.
tLongDate FiscalYearStartUpTo(const tLongDate &date);

// A period without an end goes on for ever.
constexpr tLongDate endOfTime{31, 12, 2999};
tLongDate LastDayOf(const RcVc &spec);
