// The record calls of the script language, and the scripts that run when a company is opened.
#pragma once

#include "definitions/script/builtins.h"

// The calls GetRecord and NextInKey, for ConnectBuiltins(BuiltinGroup::records, ...).
std::span<const ScriptBuiltin> ScriptRecordCalls();

// Once a company is open: loads the script modules of its settings and runs "userspec.oal", when there is one.
void RunStartScripts();
