#include "database/engine/gaps.h"

#include "database/engine/bytes.h"

#include <algorithm>

namespace {

void Clear(const std::vector<FieldDesc> &fields, int kind, std::int32_t size, std::uint8_t *data) {
  std::int32_t end = 0; // of the fields so far
  for (const FieldDesc &field : fields) {
    const std::int32_t bytes = field.kind == kind ? field.storage() : 0;
    if (bytes == 0) continue; // also a second name for another field
    if (field.offset > end) std::fill(data + end, data + field.offset, 0);
    end = std::max(end, field.offset + bytes);
  }
  if (end > 0 && end < size) std::fill(data + end, data + size, 0);
}

} // namespace

void ClearGaps(const std::vector<FieldDesc> &fields, std::int32_t size, std::uint8_t *data) {
  Clear(fields, 1, size, data);
}

void ClearGapsOfRows(const RowDesc &rows, std::uint8_t *data, std::int32_t size) {
  for (; rows.size > 0 && size >= rows.size; data += rows.size, size -= rows.size)
    Clear(rows.fields, rows.kinds > 1 ? Get16(data) : 1, rows.size, data);
}
