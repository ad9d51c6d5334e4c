#include "database/records/numbering.h"

#include "database/records/records.h"

#include <algorithm>
#include <cassert>

namespace {

constexpr std::int32_t LastAutomaticNumber = 9999999;

std::int32_t &NumberAt(void *record, const KeySegment &segment) {
  assert(segment.type == ftNumber || segment.type == ftLong);
  return *reinterpret_cast<std::int32_t *>(static_cast<std::byte *>(record) + segment.offset);
}

} // namespace

std::int32_t NextFreeNumber(Register number, const void *record, std::int32_t from, std::int32_t to) {
  const std::vector<KeySegment> &segments = DescribeRecord(number).mainKey()->segments;
  // Only records with the same values in the key fields before the number are looked at.
  const auto same = [&](const void *a, const void *b) {
    return std::all_of(segments.begin(), segments.end() - 1, [&](const KeySegment &segment) {
      return std::memcmp(static_cast<const std::byte *>(a) + segment.offset,
                         static_cast<const std::byte *>(b) + segment.offset, segment.length) == 0;
    });
  };
  const RecordBuffer buffer(number);
  void *last = buffer.get();
  for (const KeySegment &segment : segments)
    std::memcpy(static_cast<std::byte *>(last) + segment.offset,
                static_cast<const std::byte *>(record) + segment.offset, segment.length);
  NumberAt(last, segments.back()) = to;
  ResetRecordRows(number, last);
  if (!FindRecordBack(number, last, 0, false) || !same(last, record)) return from;
  const std::int32_t used = NumberAt(last, segments.back());
  if (used < from) return from;
  return used < to ? used + 1 : -1;
}

bool AssignSerialNumber(Register number, void *record) {
  const KeyDesc *key = DescribeRecord(number).mainKey();
  if (!key || !key->automaticNumber || key->segments.size() != 1) return true;
  std::int32_t &serial = NumberAt(record, key->segments[0]);
  if (serial <= 0) serial = NextFreeNumber(number, record, 1, LastAutomaticNumber);
  return serial > 0;
}

std::int32_t *SerialNumberIn(Register number, void *record) {
  const KeyDesc *key = DescribeRecord(number).mainKey();
  return key && key->segments.back().type == ftNumber ? &NumberAt(record, key->segments.back()) : nullptr;
}
