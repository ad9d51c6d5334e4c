// What scripts print with.
#pragma once

#include "definitions/script/builtins.h"

// For ConnectBuiltins(BuiltinGroup::records, ...).
std::span<const ScriptBuiltin> ScriptReportCalls();
