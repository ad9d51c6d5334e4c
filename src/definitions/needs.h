// Functions that src/definitions calls, but that other folders define (docs/architecture.md). Tests without those
// folders use tests/support/needs.cpp.
#pragma once

#include "core/m4val.h"
#include "definitions/fieldtypes.h"

std::int16_t GetCountryCode();                             // country of the company
str255 AmountInWords(const m4val &amount, FieldType type); // for printed documents; the words depend on the country

// Defined in src/windows. Handles waiting events, such as keys. Returns true if the user has pressed Esc to stop the
// work.
bool PollUserBreak();

// Defined in src/output. A user can type a formula into a field, such as Balance("1930"). Before it is worked out, this
// sets the period for balances to today.
void SetReportDatesToToday();
// Defined in src/output. Ends a report that a script has begun and not ended.
void EndReportOfScript();
