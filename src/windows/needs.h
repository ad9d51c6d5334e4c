// What windows need of the rooms above them. They define these functions; until then, and in tests without those rooms,
// tests/support/needs.cpp does.
#pragma once

#include "core/text.h"
#include "definitions/descriptions.h"
#include "definitions/recid.h"

// ---- ledger ---------------------------------------------------------------------------------------------------------

str255 GetRecordKeyText(Register number, const void *record); // its main key as text, empty when it has none to show
Recid FindTransaction(std::string_view name);                 // of the ledger, named as in reports; NoRecord for none
