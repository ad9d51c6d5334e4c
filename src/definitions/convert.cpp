#include "definitions/convert.h"

#include "core/characters.h"
#include "core/date.h"
#include "core/handle.h"

#include <cstring>

namespace {

void Swap16(void *address) {
  std::uint16_t number;
  std::memcpy(&number, address, sizeof number);
  number = __builtin_bswap16(number);
  std::memcpy(address, &number, sizeof number);
}

void Swap32(void *address) {
  std::uint32_t number;
  std::memcpy(&number, address, sizeof number);
  number = __builtin_bswap32(number);
  std::memcpy(address, &number, sizeof number);
}

const CharacterTable &TableOf(Way way) { return way == Way::toForeign ? characters.toForeign : characters.fromForeign; }

// Converts the byte order and the characters in a record or row. `kind` is the kind of the row, or 1 for a record.
void ConvertFields(const std::vector<FieldDesc> &fields, int kind, void *data, Way way) {
  for (const FieldDesc &field : fields)
    if (field.kind == kind) ConvertFieldValue(field.type, field.length, static_cast<char *>(data) + field.offset, way);
}

} // namespace

str255 ConvertText(std::string_view text, Way way) { return PStrTranslateWith(text, TableOf(way)); }

void ConvertFieldValue(FieldType type, int length, void *field, Way way) {
  switch (type) {
  case ftText:
  case ftUpper:
  case ftCode: {
    auto *const text = static_cast<std::uint8_t *>(field);
    if (text[0] > length) text[0] = static_cast<std::uint8_t>(length); // a damaged length
    for (int i = 1; i <= text[0]; i++) text[i] = TableOf(way)[text[i]];
    break;
  }
  case ftNumber:
  case ftLong: Swap32(field); break;
  case ftInt:
  case ftInt2:
  case ftChar:
  case ftValue: Swap16(field); break;
  case ftDate:
    for (int part = 0; part < 3; part++) Swap16(static_cast<std::int16_t *>(field) + part);
    break;
  default: break; // amounts have the same bytes on all machines; other types are not converted
  }
}

void ConvertRows(const RowDesc &description, void *rows, std::int32_t size, Way way) {
  if (description.size <= 0) return;
  for (std::int32_t begin = 0; begin + description.size <= size; begin += description.size) {
    char *const row = static_cast<char *>(rows) + begin;
    // The kind of the row is one of its fields, so ConvertFields swaps its bytes too: read the kind before.
    int kind = description.kindOf(row);
    if (way == Way::fromForeign && description.kinds > 1) kind = static_cast<std::int16_t>(__builtin_bswap16(kind));
    ConvertFields(description.fields, kind, row, way);
  }
}

void ConvertRecordByteOrder(Register number, void *record, Way way) {
  const RecordDesc &description = DescribeRecord(number);
  ConvertFields(description.fields, 1, record, way);
  if (description.handleOffset < 0) return;

  Handle data;
  std::memcpy(&data, static_cast<char *>(record) + description.handleOffset, sizeof data);
  const std::int32_t size = M4GetHandleSize(data);
  if (description.handleOffset == description.rowsOffset) {
    if (description.rows) ConvertRows(*description.rows, M4HandleData(data), size, way);
    return;
  }
  // `data` has the totals of a record by month. It begins with the number of the first month, in 16 bits. Only this
  // number depends on the byte order of the machine, the totals do not.
  for (const FieldDesc &field : description.fields)
    if (field.type == ftHandle && size >= 2) Swap16(M4HandleData(data));
}

void ConvertBlockByteOrder(BlockNumber number, void *block, Way way) {
  if (const BlockDesc *description = FindBlockDesc(number)) ConvertFields(description->fields, 1, block, way);
}
