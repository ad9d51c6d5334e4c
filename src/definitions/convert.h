// Databases and messages of the other kind of machine: their numbers have the other byte order, their texts the
// Macintosh set of the language. Here a record, block or row goes over field by field, as its description tells.
//
// Nothing is asked about where the data comes from: whoever has a file or a message of the other kind calls these.
// What goes there and comes back is the same, byte for byte.
#pragma once

#include "definitions/descriptions.h"

constexpr std::int16_t OwnPlatformCode = 1, ForeignPlatformCode = 0; // as files and messages name the two

enum class Way { fromForeign, toForeign };

// The rows or other data of the record go with it.
void ConvertRecordByteOrder(Register number, void *record, Way way);
void ConvertBlockByteOrder(BlockNumber number, void *block, Way way);
void ConvertRows(const RowDesc &description, void *rows, std::int32_t size, Way way); // of a record or a block
void ConvertFieldValue(FieldType type, int length, void *field, Way way);
str255 ConvertText(std::string_view text, Way way);
