// Adds the fiscal years of imported files to those of the company. Years that the company has already are skipped. A
// year that overlaps another, has no proper dates or repeats a code is left out, and the user gets a message at the
// end.
//
// A new company begins with default fiscal years. If the years of the file overlap them, and the company has no
// transactions yet, the years of the file replace them.
#pragma once

#include "core/handle.h"
#include "ledger/records/periods.h"

#include <vector>

// Joins the fiscal years of a file with those of the company. Before the call, `years` has those of the file; after it,
// `years` has all of them.
void AddToFiscalYears(OwnedHandle &years);

// Stores fiscal years of which only the dates are known. Each gets a code from the calendar year in which it begins,
// such as 2026. Years of the company that they overlap are replaced, unless these have transactions.
void AddFiscalYears(const std::vector<DateRange> &years);
inline void AddFiscalYear(const DateRange &dates) { AddFiscalYears({dates}); }
