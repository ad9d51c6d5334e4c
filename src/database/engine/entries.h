// Adds a record to one of its keys.
#pragma once

#include "database/engine/keys.h"
#include "definitions/recid.h"

// Does nothing if the key leaves this record out (IsKeyMaintained). `data` is the record in the byte order of the file.
void EnterInKey(const RecordDesc &record, const KeyDesc &key, const void *data, Recid id);
