#include "exchange/codes.h"

#include "blocks/CodeConvOnBlock.h"
#include "blocks/ConvAccBlock.h"
#include "database/records/imports.h"
#include "database/records/needs.h"
#include "database/records/records.h"

namespace {

void Translate(const FieldDesc &field, std::byte *data) {
  if (!field.isConverted()) return;
  const str255 code = Field2StrEx(data + field.offset, field.type, field.length);
  if (const str255 own = TranslatedCode(code); own != code)
    Str2Field(data + field.offset, field.type, field.length, own);
}

void TranslateRows(const RowDesc &desc, Handle rows) {
  auto *data = static_cast<std::byte *>(M4HandleData(rows));
  for (std::int32_t at = 0; at + desc.size <= M4GetHandleSize(rows); at += desc.size)
    for (const FieldDesc &field : desc.fields)
      if (field.kind == desc.kindOf(data + at)) Translate(field, data + at);
}

} // namespace

bool TranslatesCodes() { return !restoringBackup && Settings<CodeConvOnBlock>().ConvOn; }

str255 TranslatedCode(std::string_view code) {
  const auto *row = FindSettings(&ConvAccBlock::Code, code);
  return row ? row->NewCode.view() : code;
}

void TranslateRecordCodes(Register number, void *record) {
  const RecordDesc &desc = DescribeRecord(number);
  auto *data = static_cast<std::byte *>(record);
  for (const FieldDesc &field : desc.fields) Translate(field, data);
  if (!desc.rows || desc.rowsOffset < 0) return;
  Handle rows;
  std::memcpy(&rows, data + desc.rowsOffset, sizeof rows);
  TranslateRows(*desc.rows, rows);
}

void TranslateBlockCodes(const BlockDesc &block, Handle data) {
  if (!block.fixed()) return TranslateRows(*block.rows, data);
  for (const FieldDesc &field : block.fields) Translate(field, static_cast<std::byte *>(M4HandleData(data)));
}
