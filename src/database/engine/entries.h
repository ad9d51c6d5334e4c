// The entry of a record in one of its keys.
#pragma once

#include "database/engine/keys.h"
#include "definitions/recid.h"

// Adds an entry for the record to the key, unless the key leaves this record out (IsKeyMaintained). `data` is in the
// byte order of the file.
void EnterInKey(const RecordDesc &record, const KeyDesc &key, const void *data, Recid id);
