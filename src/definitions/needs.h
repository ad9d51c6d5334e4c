// Functions that definitions/ calls, but that are defined in folders of src/ built on it (docs/architecture.md). Tests
// that do not link those folders get the functions from tests/support/needs.cpp.
#pragma once

#include "core/m4val.h"
#include "definitions/fieldtypes.h"

std::int16_t GetCountryCode();                             // of the company
str255 AmountInWords(const m4val &amount, FieldType type); // for documents: as on cheques of the company's country

// Defined in windows: handles waiting events. True if the user has pressed Esc to stop the work.
bool PollUserBreak();

// Defined in output: makes today the period for which balances are read. The user may type a formula into a field,
// which then uses today's balances.
void SetReportDatesToToday();
// Defined in output: ends a report that a script has begun and not ended.
void EndReportOfScript();
