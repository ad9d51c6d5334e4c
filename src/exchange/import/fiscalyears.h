// Fiscal years that files bring. One that the company has already is passed over. One that overlaps another, has no
// proper dates or repeats a code is left out, and the user is told at the end of the import.
#pragma once

#include "core/handle.h"
#include "ledger/records/periods.h"

// Makes of the fiscal years of a file those of the company together with them.
void AddToFiscalYears(OwnedHandle &years);
// Stores one of which only the dates are known. It is named after the year in which it begins.
void AddFiscalYear(const DateRange &dates);
