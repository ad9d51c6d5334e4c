// What specifications need of the ledger, which defines it. In tests without it tests/support/needs.cpp does.
#pragma once

#include "core/date.h"

#include <utility>

// The first and last day of the fiscal year that has the day; empty when none does.
std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &date);
