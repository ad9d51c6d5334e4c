// Fiscal years that files bring. One that the company has already is passed over. One that overlaps another, has no
// proper dates or repeats a code is left out, and the user is told at the end of the import.
//
// A new company has years of its own, which nobody chose. As long as nothing is booked, those of a file take their place
// where the two do not go together, and further years follow them.
#pragma once

#include "core/handle.h"
#include "ledger/records/periods.h"

#include <vector>

// Makes of the fiscal years of a file those of the company together with them.
void AddToFiscalYears(OwnedHandle &years);

// Stores some of which only the dates are known. They are named after the years in which they begin. A company that has
// changed its year since the last booking tells so by the year before: then the later ones make room, too.
void AddFiscalYears(const std::vector<DateRange> &years);
inline void AddFiscalYear(const DateRange &dates) { AddFiscalYears({dates}); }
