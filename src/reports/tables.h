// What the reports export for the tables of the system. app/wiring.cpp joins them.
//
// A report is a function in a file of its own (docs/reports.md), declared in the reports.h of its folder and named with its
// number in the table beside it.
#pragma once

#include "output/runs.h"

std::span<const Run> LedgerReports();
