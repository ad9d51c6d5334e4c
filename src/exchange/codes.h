// Replaces account codes during an import. If the file comes from another company, the settings can list the account of
// this company for each account of the other one.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// Whether the current import replaces codes. A backup is not changed: it has the codes of its own company.
bool TranslatesCodes();
str255 TranslatedCode(std::string_view code); // returns `code` unchanged if the settings do not list it

// Replaces the account codes in settings. TranslateRecordCodes does the same for records.
void TranslateBlockCodes(const BlockDesc &block, Handle data);
