// Writes the file that languagefile.h reads.
#pragma once

#include "definitions/language.h"

// The bytes of the language file. Positions, sizes, storage and numbers are taken as they stand in the
// descriptions: whoever makes them has worked them out (PlaceFields, FinishKey).
// What the format cannot hold, such as a name of more than 40 characters or a text number used twice, is
// told in problems, a line for each, and the file is empty then.
std::string WriteLanguageFile(const Language &language, std::vector<std::string> &problems);

// ---- working out positions -----------------------------------------------------------------------------------

// Places the field behind what is there already, and lets the size grow by it. Call it for each field in order.
void PlaceField(FieldDesc &field, std::int32_t &size);
// Rounds up the size and fills in signOffset, rowsOffset and handleOffset.
void FinishRecord(RecordDesc &record);
// Adds a field to a key; false when the register has no such field.
bool AddKeySegment(const RecordDesc &record, KeyDesc &key, std::string_view field);
