// Splits periods into months, for exports with a column or a line for each month.
#pragma once

#include "ledger/records/periods.h"
#include "registers/RcVc.h"

#include <vector>

DateRange MonthOf(const tLongDate &date);

// Returns the period that the user has chosen. If its start or end is missing, returns that of the fiscal year, as a
// file with a column for each month needs both.
DateRange ClosedPeriodOf(const RcVc &spec);

// All months that the period touches, each from its first to its last day.
std::vector<DateRange> MonthsOf(const DateRange &period);
