// src/windows/jobs calls this function, and src/ledger defines it: the ledger includes src/windows, not the other way
// round. Tests that do not link the ledger use the definition in tests/support/needs.cpp.
#pragma once

#include "core/date.h"

#include <utility>

// First and last day of the fiscal year that contains `date`; both are empty if there is no such year.
std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &date);
