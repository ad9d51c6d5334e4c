// Replaces account codes during an import. If the file comes from another company, the settings can list the account of
// this company for each account of the other one.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// Whether the current import replaces account codes by those that the settings list for them. Codes in a backup are
// never replaced.
bool TranslatesCodes();
str255 TranslatedCode(std::string_view code); // returns `code` unchanged if the settings do not list it

// Replaces each account code in an imported settings block by the one that this company uses for it. For records, call
// TranslateRecordCodes().
void TranslateBlockCodes(const BlockDesc &block, Handle data);
