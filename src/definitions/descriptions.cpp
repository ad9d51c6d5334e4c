#include "definitions/descriptions.h"

#include "core/handle.h"
#include "core/services.h"
#include "definitions/language.h"

#include <algorithm>
#include <cstring>

namespace {

const FieldDesc *FindField(const std::vector<FieldDesc> &fields, std::string_view name) {
  for (const FieldDesc &field : fields)
    if (field.name == name) return &field;
  return nullptr;
}

// A second name for the same bytes (ftSecondName) is never meant by a position.
const FieldDesc *FindField(const std::vector<FieldDesc> &fields, int offset, int kind) {
  for (const FieldDesc &field : fields)
    if (field.offset == offset && field.kind == kind && field.type != ftSecondName) return &field;
  return nullptr;
}

std::uint8_t *At(void *record, int offset) { return static_cast<std::uint8_t *>(record) + offset; }
const std::uint8_t *At(const void *record, int offset) { return static_cast<const std::uint8_t *>(record) + offset; }

const FieldDesc *Known(const FieldDesc *field, std::string_view call, std::string_view name) {
  if (!field) M4ErrorLogged("Fieldname not found " + std::string(call) + " " + std::string(name));
  return field;
}

const FieldDesc *BlockField(BlockNumber number, std::string_view name) {
  const BlockDesc *block = FindBlockDesc(number);
  return block ? block->find(name) : nullptr;
}

const FieldDesc *RowField(Register number, const void *row, std::string_view name) {
  const auto &rows = DescribeRecord(number).rows;
  return rows ? rows->find(name, rows->kindOf(row)) : nullptr;
}

// A value in a row of a record, and how it is stored.
struct RowValue {
  std::uint8_t *address = nullptr;
  FieldType type = ftNone;
  int length = 0;
};
RowValue FindRowValue(Register number, const void *record, int row, int offset) {
  const RecordDesc &description = DescribeRecord(number);
  if (!description.rows || description.rowsOffset < 0 || row < 0) return {};
  Handle handle;
  std::memcpy(&handle, At(record, description.rowsOffset), sizeof handle);
  const RowDesc &rows = *description.rows;
  if (rows.size <= 0 || row >= M4GetHandleSize(handle) / rows.size) return {};
  std::uint8_t *begin = At(M4HandleData(handle), row * rows.size);
  if (rows.kinds > 1 && offset == 0) return {begin, ftInt, 0};
  const FieldDesc *field = FindField(rows.fields, offset, rows.kindOf(begin));
  return field ? RowValue{begin + offset, field->type, field->length} : RowValue{};
}

} // namespace

const FieldDesc *RowDesc::find(std::string_view field, int kind) const {
  for (const FieldDesc &candidate : fields)
    if (candidate.kind == kind && candidate.name == field) return &candidate;
  return nullptr;
}

int RowDesc::kindOf(const void *row) const {
  if (kinds < 2) return 1;
  std::int16_t kind;
  std::memcpy(&kind, row, sizeof kind);
  return kind;
}

const FieldDesc *RecordDesc::find(std::string_view field) const { return FindField(fields, field); }
const FieldDesc *BlockDesc::find(std::string_view field) const { return FindField(fields, field); }

const KeyDesc *RecordDesc::findKey(std::string_view key) const {
  for (const KeyDesc &candidate : keys)
    if (candidate.name == key) return &candidate;
  return nullptr;
}

const KeyDesc *RecordDesc::mainKey() const {
  for (const KeyDesc &candidate : keys)
    if (candidate.main) return &candidate;
  return nullptr;
}

int RecordTypeSize(Register number) { return DescribeRecord(number).size; }
// The table of symbols has settings, windows and constants too, whose numbers are those of some register.
Register RecordTypeByName(std::string_view variable) {
  const auto number = static_cast<Register>(SymbolValue(variable));
  return number > 0 && PStrCompare(DescribeRecord(number).variable, variable) == 0 ? number : -1;
}

// ---- fields by name -------------------------------------------------------------------------------------------

str255 F3Get(Register number, const void *record, std::string_view name) {
  const FieldDesc *field = Known(DescribeRecord(number).find(name), "F3Get", name);
  return field ? Field2StrEx(At(record, field->offset), field->type, field->length) : str255();
}

void F3Set(Register number, void *record, std::string_view name, std::string_view text) {
  if (const FieldDesc *field = Known(DescribeRecord(number).find(name), "F3Set", name))
    Str2Field(At(record, field->offset), field->type, field->length, text);
}

void F4Get(Register number, const void *record, std::string_view name, void *value) {
  if (const FieldDesc *field = Known(DescribeRecord(number).find(name), "F4Get", name))
    CopyField(value, At(record, field->offset), field->type, field->length);
}

void F4Set(Register number, void *record, std::string_view name, const void *value) {
  if (const FieldDesc *field = Known(DescribeRecord(number).find(name), "F4Set", name))
    CopyField(At(record, field->offset), value, field->type, field->length);
}

void F4SetOfs(Register number, void *record, int offset, const void *value) {
  if (const FieldDesc *field = FindField(DescribeRecord(number).fields, offset, 1))
    CopyField(At(record, offset), value, field->type, field->length);
}

str255 B3Get(BlockNumber number, const void *block, std::string_view name) {
  const FieldDesc *field = Known(BlockField(number, name), "B3Get", name);
  return field ? Field2StrEx(At(block, field->offset), field->type, field->length) : str255();
}

void B3Set(BlockNumber number, void *block, std::string_view name, std::string_view text) {
  if (const FieldDesc *field = Known(BlockField(number, name), "B3Set", name))
    Str2Field(At(block, field->offset), field->type, field->length, text);
}

void B4Get(BlockNumber number, const void *block, std::string_view name, void *value) {
  if (const FieldDesc *field = Known(BlockField(number, name), "B4Get", name))
    CopyField(value, At(block, field->offset), field->type, field->length);
}

// Says nothing about a field that the block lacks: countries leave fields out.
void B4Set(BlockNumber number, void *block, std::string_view name, const void *value) {
  if (const FieldDesc *field = BlockField(number, name))
    CopyField(At(block, field->offset), value, field->type, field->length);
}

str255 RowF3Get(Register number, const void *row, std::string_view name) {
  const FieldDesc *field = RowField(number, row, name);
  return field ? Field2StrEx(At(row, field->offset), field->type, field->length) : str255();
}

void RowF3Set(Register number, void *row, std::string_view name, std::string_view text) {
  if (const FieldDesc *field = RowField(number, row, name))
    Str2Field(At(row, field->offset), field->type, field->length, text);
}

void RowF4Get(Register number, const void *record, int row, int offset, void *value) {
  const RowValue found = FindRowValue(number, record, row, offset);
  if (found.address && value) CopyField(value, found.address, found.type, found.length);
}

void RowF4Set(Register number, void *record, int row, int offset, const void *value) {
  const RowValue found = FindRowValue(number, record, row, offset);
  if (found.address && value) CopyField(found.address, value, found.type, found.length);
}
