// The months of exports that have a column or a line for each.
#pragma once

#include "ledger/records/periods.h"
#include "registers/RcVc.h"

#include <vector>

DateRange MonthOf(const tLongDate &date);

// The period that was asked for. Columns cannot go on for ever, so an open side is that of the fiscal year.
DateRange ClosedPeriodOf(const RcVc &spec);

// All that the period touches, whole.
std::vector<DateRange> MonthsOf(const DateRange &period);
