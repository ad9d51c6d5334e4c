// Functions that script/ calls, but that are defined in other folders of src/ (docs/architecture.md). More of them are
// in definitions/needs.h.
#pragma once

// Defined in output: sets up a new run specification for a script, with output in a window and today as the period.
// Otherwise the script would use the specification of the last report.
void BeginRunOfScript();
