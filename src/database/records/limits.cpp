#include "database/records/limits.h"

#include "core/handle.h"
#include "database/records/needs.h"
#include "messages/Records.h"

#include <cstring>

namespace {

template <class T> T ValueAt(const std::byte *data, int offset) {
  T value;
  std::memcpy(&value, data + offset, sizeof value);
  return value;
}

// Rows of different kinds have different fields at the same offsets. So only the fields of the row's kind are checked.
std::optional<PassedLimit> FindIn(const std::vector<FieldDesc> &fields, const std::byte *data, int kind, int row) {
  for (const FieldDesc &field : fields) {
    if (!IsAmountType(field.type) || (row >= 0 && field.kind != kind)) continue;
    const auto value = ValueAt<m4val>(data, field.offset);
    if (IsTooLarge(value)) return PassedLimit{msg::AmountTooLarge, field.offset, row};
    if (value.isNegative() && field.name == "ExchRate") return PassedLimit{msg::NegativeRate, field.offset, row};
  }
  return {};
}

} // namespace

bool IsTooLarge(const m4val &amount) {
  static const m4val limit = 10'000'000'000'000;
  return M4ValAbs(amount) >= limit;
}

// Checks the rows first: if a total is too large, its rows are the reason, and the message names the row.
std::optional<PassedLimit> FindPassedLimit(Register number, const void *record) {
  const RecordDesc &description = DescribeRecord(number);
  const auto *fixed = static_cast<const std::byte *>(record);
  if (description.rows && description.rowsOffset >= 0) {
    const RowDesc &rows = *description.rows;
    const auto handle = ValueAt<Handle>(fixed, description.rowsOffset);
    for (int row = 0, count = M4GetHandleSize(handle) / rows.size; row < count; row++) {
      const auto *data = static_cast<const std::byte *>(M4HandleData(handle)) + row * rows.size;
      if (const auto passed = FindIn(rows.fields, data, rows.kindOf(data), row)) return passed;
    }
  }
  return FindIn(description.fields, fixed, 0, -1);
}

int CheckLimits(Register number, const void *record) {
  const auto passed = FindPassedLimit(number, record);
  if (!passed) return 0;
  if (passed->row < 0) return SetFieldError(passed->message, {}, passed->offset);
  return SetCellError(passed->message, {}, DescribeRecord(number).rowsOffset, passed->row, passed->offset);
}
