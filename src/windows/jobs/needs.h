// A function that this room calls, but that the ledger defines, as it is built on this room (docs/architecture.md).
// Tests that do not link the ledger get it from tests/support/needs.cpp.
#pragma once

#include "core/date.h"

#include <utility>

// First and last day of the fiscal year that contains `date`; both empty if no fiscal year does.
std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &date);
