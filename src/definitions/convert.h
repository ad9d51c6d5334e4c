// Converts data of the "foreign" platform: machines on which numbers have the other byte order, and texts the Macintosh
// character set. A record, block or row is converted field by field, by its description.
//
// These functions do not check where the data comes from: the caller knows that its file or message is foreign.
// Data that is converted to the foreign form and back is the same, byte for byte.
#pragma once

#include "definitions/descriptions.h"

constexpr std::int16_t OwnPlatformCode = 1, ForeignPlatformCode = 0; // codes of the two platforms in files and messages

enum class Way { fromForeign, toForeign };

// Also converts the rows or other data in the record's Handle.
void ConvertRecordByteOrder(Register number, void *record, Way way);
void ConvertBlockByteOrder(BlockNumber number, void *block, Way way);
void ConvertRows(const RowDesc &description, void *rows, std::int32_t size, Way way); // all rows of a record or block
void ConvertFieldValue(FieldType type, int length, void *field, Way way);
str255 ConvertText(std::string_view text, Way way);
