// Functions that the code in src/definitions/script calls, and that src/output defines (docs/architecture.md). More of
// them are in definitions/needs.h.
#pragma once

// Resets the settings of the report that a script is going to print: output in a window, today as the period. Otherwise
// the script would use what the user has chosen for the last report.
void BeginRunOfScript();
