// The period of a report, and the fiscal year that it lies in. What the dispatcher asks before every run, CheckReportPeriod
// and CheckRunPeriod, and YearToDateStart stand in output/needs.h.
#pragma once

#include "registers/RcVc.h"

// Of the last fiscal year that has begun on the day; empty when none has.
tLongDate FiscalYearStartUpTo(const tLongDate &date);

// A period without an end goes on for ever.
constexpr tLongDate endOfTime{31, 12, 2999};
tLongDate LastDayOf(const RcVc &spec);
