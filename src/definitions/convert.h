// Converts records between this machine and "foreign" ones. Two things differ there: the order of the bytes in a
// number, and the character set of texts, which is that of the Macintosh.
//
// The caller has to know whether his data is foreign. Data that is converted there and back is unchanged.
#pragma once

#include "definitions/descriptions.h"

// A code in text files and network messages: 1 if their data has the byte order and characters of this program, 0 if it
// has to be converted.
constexpr std::int16_t OwnPlatformCode = 1, ForeignPlatformCode = 0;

enum class Way { fromForeign, toForeign };

// Also converts the rows or other data in the record's Handle.
void ConvertRecordByteOrder(Register number, void *record, Way way);
void ConvertBlockByteOrder(BlockNumber number, void *block, Way way);
void ConvertRows(const RowDesc &description, void *rows, std::int32_t size, Way way); // size: of all rows, in bytes
void ConvertFieldValue(FieldType type, int length, void *field, Way way);
str255 ConvertText(std::string_view text, Way way);
