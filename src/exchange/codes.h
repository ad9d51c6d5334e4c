// Account codes of imported files: a company that takes over the books of another one can have them replaced by its own.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// For a record: TranslateRecordCodes, in database/records/needs.h.
void TranslateBlockCodes(const BlockDesc &block, Handle data);
