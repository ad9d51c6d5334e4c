// The report calls that scripts can use.
#pragma once

#include "definitions/script/builtins.h"

// For ConnectBuiltins(BuiltinGroup::records, ...).
std::span<const ScriptBuiltin> ScriptReportCalls();
