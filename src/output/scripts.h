// The functions with which scripts write reports.
#pragma once

#include "definitions/script/builtins.h"

// Returns the functions with which scripts write reports, for ConnectBuiltins(BuiltinGroup::records, ...).
std::span<const ScriptBuiltin> ScriptReportCalls();
