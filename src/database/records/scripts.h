// Functions with which scripts read records, and the scripts that run when a company is opened.
#pragma once

#include "definitions/script/builtins.h"

// The functions GetRecord and NextInKey of the script language. ConnectBuiltins makes them known to scripts.
std::span<const ScriptBuiltin> ScriptRecordCalls();

// Once a company is open: loads the script modules of its settings and runs "userspec.oal", when there is one.
void RunStartScripts();
