// Adds the fiscal years of imported files to those of the company. Years that the company has already are skipped. A
// year that overlaps another, has no proper dates or repeats a code is left out, and the user gets a message at the
// end.
//
// A new company begins with default fiscal years. As long as it has no transactions, the years of a file replace them
// if both do not fit together, and further years are added after those of the file.
#pragma once

#include "core/handle.h"
#include "ledger/records/periods.h"

#include <vector>

// `years` has the fiscal years of a file. The function adds those of the company.
void AddToFiscalYears(OwnedHandle &years);

// Stores fiscal years of which only the dates are known. Their codes are the calendar years in which they begin. The
// company may have changed its fiscal year since its last transaction: then the later years are replaced.
void AddFiscalYears(const std::vector<DateRange> &years);
inline void AddFiscalYear(const DateRange &dates) { AddFiscalYears({dates}); }
