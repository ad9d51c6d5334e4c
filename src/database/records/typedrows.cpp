#include "database/records/typedrows.h"

#include "database/records/rules.h"
#include "definitions/buffers.h"

#include <algorithm>
#include <vector>

int SubjectOfRows(Register number) {
  for (const FieldPlace &place : TypedFields(number)) {
    const auto isAmount = [&](const FieldDesc &field) {
      return field.offset == place.offset && IsAmountType(field.type);
    };
    if (place.inRows && std::ranges::none_of(DescribeRecord(number).rows->fields, isAmount)) return place.offset;
  }
  return -1;
}

void EmptyRow(Register number, void *record, int row, OpenedRecord &opened) {
  const int subject = SubjectOfRows(number);
  if (subject < 0) return;
  const RowDesc &rows = *DescribeRecord(number).rows;
  std::vector<std::byte> data(static_cast<std::size_t>(rows.size));
  if (!MatRowGet(number, record, row, data.data())) return;
  const auto field = std::ranges::find_if(rows.fields, [&](const FieldDesc &candidate) {
    return candidate.offset == subject && candidate.kind == rows.kindOf(data.data());
  });
  if (field == rows.fields.end()) return;
  const RecordBuffer before(number);
  CopyRecordBuffer(number, record, before.get());
  ClearField(data.data() + subject, field->type, field->length);
  MatRowPut(number, record, row, data.data());
  FollowTyped(number, record, before.get(), {.offset = subject, .row = row, .opened = &opened});
}
