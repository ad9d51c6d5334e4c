// The report calls that scripts can use.
#pragma once

#include "definitions/script/builtins.h"

// For ConnectBuiltins(BuiltinGroup::records, ...), which makes them known to scripts.
std::span<const ScriptBuiltin> ScriptReportCalls();
