// Stores and reads the company's settings. They are divided into blocks with numbers: block 145 has the formats of
// dates and numbers.
#include "core/services.h"
#include "database/engine/bytes.h"
#include "database/engine/chains.h"
#include "database/engine/gaps.h"
#include "database/engine/holds.h"
#include "database/engine/indexes.h"
#include "database/engine/segments.h"

#include <algorithm>
#include <cstring>

namespace {

const RecordDesc blocks{.name = "Blocks"};
const KeyDesc byNumber{
    .slot = BlocksSlot,
    .length = 4,
    .entriesPerNode = 31,
    .segments = {{.field = 1, .length = 4, .type = ftNumber}},
};

struct NumberKey {
  std::uint8_t bytes[4];
  explicit NumberKey(BlockNumber number) { Put32(bytes, number); }
};

// Returns the number under which FindSegment finds the settings in the file, or 0 if they were never stored.
std::int32_t Find(BlockNumber number) {
  const Index index(blocks, byNumber);
  const NumberKey key(number);
  const Index::Entry entry = index.at(index.countBefore(key.bytes, 0, false));
  return entry.key && KeyCompare(byNumber, entry.key, key.bytes) == 0 ? entry.id : 0;
}

} // namespace

bool D4BlockStore(BlockNumber number, const void *data, std::int32_t size) {
  if (!data || size < 0) {
    M4ErrorLogged("D4BlockStore nvp = NIL");
    return false;
  }
  return Change([&] {
    const auto *bytes = static_cast<const std::uint8_t *>(data);
    std::vector<std::uint8_t> stored(bytes, bytes + size);
    if (const BlockDesc *block = FindBlockDesc(number); block && block->rows)
      ClearGapsOfRows(*block->rows, stored.data(), size);
    else if (block && size == block->size)
      ClearGaps(block->gaps, stored.data());
    const Sector first = StoreVersion(BlockVersion, number, stored);
    if (const std::int32_t segment = Find(number)) {
      ReleaseVersion(FindSegment(segment));
      MoveSegment(segment, first);
    } else {
      Index(blocks, byNumber).insert(NumberKey(number).bytes, AddSegment(first));
    }
  });
}

std::int32_t D4BlockSize(BlockNumber number) {
  std::int32_t size = 0;
  Look([&] {
    if (const std::int32_t segment = Find(number)) size = ReadVersionHead(FindSegment(segment)).length;
  });
  return size;
}

void D4BlockRead(BlockNumber number, void *buffer, std::int32_t size) {
  std::memset(buffer, 0, size);
  Look([&] {
    const std::int32_t segment = Find(number);
    if (!segment) return;
    std::vector<std::uint8_t> data;
    const BlockDesc *block = FindBlockDesc(number);
    NamingFailures(block ? block->variable : "settings", [&] { ReadVersion(FindSegment(segment), data, size); });
    std::ranges::copy(data, static_cast<std::uint8_t *>(buffer));
  });
}
