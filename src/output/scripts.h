// The report calls that scripts can use.
#pragma once

#include "definitions/script/builtins.h"

// Pass these to ConnectBuiltins(BuiltinGroup::records, ...): scripts can then call them.
std::span<const ScriptBuiltin> ScriptReportCalls();
