// Splits periods into months, for exports with a column or a line for each month.
#pragma once

#include "ledger/records/periods.h"
#include "registers/RcVc.h"

#include <vector>

DateRange MonthOf(const tLongDate &date);

// Returns the period of the run specification. If its start or end is missing, that of the fiscal year is used: a file
// needs a limited number of columns.
DateRange ClosedPeriodOf(const RcVc &spec);

// All months that the period touches, each from its first to its last day.
std::vector<DateRange> MonthsOf(const DateRange &period);
