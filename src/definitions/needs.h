// What the definitions need of the rooms above them. They define these functions; tests/support/needs.cpp does
// where they are not linked.
#pragma once

#include "core/m4val.h"
#include "definitions/fieldtypes.h"

std::int16_t GetCountryCode();                             // of the company
str255 AmountInWords(const m4val &amount, FieldType type); // documents: as cheques have it, in the company's country

// windows: lets waiting events be handled; true when the user has broken off the work with Esc.
bool PollUserBreak();

// output: the run specification covers today and no other day, so that a formula typed into a field asks for
// balances of today.
void SetReportDatesToToday();
// output: ends the report that a script has begun, if that has not done it.
void EndReportOfScript();
