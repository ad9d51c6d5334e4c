#include "database/records/approvals.h"

#include "definitions/buffers.h"

#include <algorithm>
#include <cstring>

namespace {

void CopyField(const std::vector<FieldDesc> &fields, const FieldPlace &field, const void *from, void *to) {
  const auto lies = [&](const FieldDesc &desc) { return desc.offset == field.offset && desc.storage() > 0; };
  const auto desc = std::ranges::find_if(fields, lies);
  if (desc == fields.end()) return;
  std::memcpy(static_cast<std::byte *>(to) + field.offset, static_cast<const std::byte *>(from) + field.offset,
              desc->storage());
}

// Copies a field of the rows: from the first row to the first row, from the second to the second, and so on. Stops
// where one of the records has no more rows.
void CopyColumn(Register number, const FieldPlace &column, const void *from, void *to) {
  std::vector<std::byte> source(MatRowSize(number)), row(source.size());
  for (int place = 0; MatRowGet(number, from, place, source.data()) && MatRowGet(number, to, place, row.data());
       place++) {
    CopyField(DescribeRecord(number).rows->fields, column, source.data(), row.data());
    MatRowPut(number, to, place, row.data());
  }
}

} // namespace

bool Approval::isGivenTo(const void *record) const {
  std::int16_t value;
  std::memcpy(&value, static_cast<const std::byte *>(record) + tick.offset, sizeof value);
  return value != 0;
}

void Approval::keep(Register number, const void *stored, void *record) const {
  const RecordBuffer sent(number);
  CopyRecordBuffer(number, record, sent.get());
  CopyRecordBuffer(number, stored, record);
  for (const auto *fields : {&open, &untyped})
    for (const FieldPlace &field : *fields)
      field.inRows ? CopyColumn(number, field, sent.get(), record)
                   : CopyField(DescribeRecord(number).fields, field, sent.get(), record);
}
