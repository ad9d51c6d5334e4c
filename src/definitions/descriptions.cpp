/*
 * Looks up fields and keys in the descriptions by name, and reads or sets a field of a raw record
 * or row as text. The accessors find the FieldDesc first, add its offset to the address they were
 * given, and leave the conversion to Field2StrEx or Str2Field. The memory must therefore have the
 * layout of the register whose number is passed. Lookups return the first match as a pointer into
 * the description, or null.
 */
#include "definitions/descriptions.h"

#include "core/services.h"
#include "definitions/language.h"

#include <cstring>

namespace {

const FieldDesc *FindField(const std::vector<FieldDesc> &fields, std::string_view name) {
  for (const FieldDesc &field : fields)
    if (field.name == name) return &field;
  return nullptr;
}

std::uint8_t *At(void *record, int offset) { return static_cast<std::uint8_t *>(record) + offset; }
const std::uint8_t *At(const void *record, int offset) { return static_cast<const std::uint8_t *>(record) + offset; }

// Passes the pointer through unchanged, so callers still have to test it for null after the error
// is logged.
const FieldDesc *Known(const FieldDesc *field, std::string_view call, std::string_view name) {
  if (!field) M4ErrorLogged("Fieldname not found " + std::string(call) + " " + std::string(name));
  return field;
}

const FieldDesc *RowField(Register number, const void *row, std::string_view name) {
  const auto &rows = DescribeRecord(number).rows;
  return rows ? rows->find(name, rows->kindOf(row)) : nullptr;
}

} // namespace

// Kinds of rows can use one name at different offsets, so name and kind must both match.
const FieldDesc *RowDesc::find(std::string_view field, int kind) const {
  for (const FieldDesc &candidate : fields)
    if (candidate.kind == kind && candidate.name == field) return &candidate;
  return nullptr;
}

// Expects the kind in this machine's byte order. With a single kind the row is not read at all, as
// its first bytes may be an ordinary field.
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
// Returns -1 for a name that is not a register (database table) but, for example, a window.
Register RecordTypeByName(std::string_view variable) {
  const auto number = static_cast<Register>(SymbolValue(variable));
  // A window's number can equal that of a register, so the name must match too: if a window's name
  // yields 41, register 41 has another variable and the result is -1.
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

str255 RowF3Get(Register number, const void *row, std::string_view name) {
  const FieldDesc *field = RowField(number, row, name);
  return field ? Field2StrEx(At(row, field->offset), field->type, field->length) : str255();
}

void RowF3Set(Register number, void *row, std::string_view name, std::string_view text) {
  // The kind is read from the row itself, so in a new row it must be set before the fields that
  // depend on it.
  if (const FieldDesc *field = RowField(number, row, name))
    Str2Field(At(row, field->offset), field->type, field->length, text);
}
