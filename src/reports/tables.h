// What the reports export for the tables of the system. app/wiring.cpp joins them.
//
// A report is a function in a file of its own (docs/reports.md), declared in the reports.h of its folder and named with its
// number in the table beside it.
#pragma once

#include "definitions/script/builtins.h"
#include "documents/print.h"
#include "ledger/actions.h"
#include "output/runs.h"

std::span<const Run> LedgerReports();
std::span<const Run> SalesReports();

// One transaction or simulation on paper, from its window and from its list.
std::span<const Listing> VoucherListings();
std::span<const RecordAction> VoucherActions();

std::span<const ScriptBuiltin> ScriptBalanceCalls(); // for ConnectBuiltins(BuiltinGroup::balances, ...)
