// Adds an entry for a record to the index of one of its keys.
#pragma once

#include "database/engine/keys.h"
#include "definitions/recid.h"

// Some indexes leave out some records (IsKeyMaintained): for such a record, this does nothing. `data` is the record in
// the byte order of the file.
void EnterInKey(const RecordDesc &record, const KeyDesc &key, const void *data, Recid id);
