// Account codes of imported files: a company that takes over the books of another one can have them replaced by its
// own.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// Whether the current import replaces codes. A backup is not changed: it has the codes of its own company.
bool TranslatesCodes();
str255 TranslatedCode(std::string_view code); // the code itself when the settings have no other for it

// Replaces the codes in a settings block. For records there is TranslateRecordCodes (database/records/needs.h).
void TranslateBlockCodes(const BlockDesc &block, Handle data);
