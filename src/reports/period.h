// The period of a report, and its fiscal year. The functions that check the period before every report and export are
// declared in output/needs.h.
#pragma once

#include "database/records/rules.h"
#include "registers/RcVc.h"

// ---- refusing a report or export: for `check` in its row (output/runs.h) --------------------------------------------

// Shows the message and puts the cursor into `field`. Returns false, so that a `check` can end with `return
// Refuse(...)`.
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

// The start of the latest fiscal year that began on or before `date`; empty when there is none.
tLongDate FiscalYearStartUpTo(const tLongDate &date);

// Used as the last day of a period whose `sEndDate` is empty.
constexpr tLongDate endOfTime{31, 12, 2999};
tLongDate LastDayOf(const RcVc &spec);
