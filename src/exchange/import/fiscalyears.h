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

// Gets the fiscal years of a file in `years`. Returns there what the company shall have: its own years and those of the
// file.
void AddToFiscalYears(OwnedHandle &years);

// Stores fiscal years of which only the dates are known. They get the calendar year in which they begin as their code,
// such as 2026. If they overlap years of the company that have no transactions yet, they replace these.
void AddFiscalYears(const std::vector<DateRange> &years);
inline void AddFiscalYear(const DateRange &dates) { AddFiscalYears({dates}); }
