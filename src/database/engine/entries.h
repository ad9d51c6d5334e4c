// The entry of a record in one of its keys.
#pragma once

#include "database/engine/keys.h"
#include "definitions/recid.h"

// None when the record leaves that key. It is in the form of the file.
void EnterInKey(const RecordDesc &record, const KeyDesc &key, const void *data, Recid id);
