// Declared here and defined by the ledger, as this folder may not include it. tests/support/needs.cpp defines it for
// tests that are built without the ledger.
#pragma once

#include "core/date.h"

#include <utility>

// First and last day of the fiscal year that contains `date`; both empty if no fiscal year does.
std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &date);
