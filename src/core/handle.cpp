#include "core/handle.h"

#include "core/services.h"

#include <cstdlib>
#include <vector>

// A Handle is an index into `blocks` (22 bits, from 1) and a count of how often that index has been reused (10 bits).
namespace {

constexpr std::uint32_t PlaceBits = 22;
constexpr std::uint32_t PlaceMask = (1u << PlaceBits) - 1;

struct Block {
  void *data = nullptr; // never null while the block lives
  std::int32_t size = 0;
  std::uint16_t uses = 0;
  std::uint16_t locks = 0;
  std::uint32_t nextFree = 0;
};

std::vector<Block> blocks(1); // index 0 is never used: Handle 0 means none
std::uint32_t firstFree = 0, lastFree = 0;
std::size_t inUse = 0;

Block *Find(Handle handle) {
  const std::uint32_t place = handle.number & PlaceMask;
  if (place == 0 || place >= blocks.size()) return nullptr;
  Block &block = blocks[place];
  return block.data && block.uses == handle.number >> PlaceBits ? &block : nullptr;
}

std::uint32_t TakePlace() {
  if (firstFree) {
    const std::uint32_t place = firstFree;
    firstFree = blocks[place].nextFree;
    if (!firstFree) lastFree = 0;
    return place;
  }
  // The last index is never used, as a Handle with it could equal DetachedRows (all bits set).
  if (blocks.size() >= PlaceMask) return 0;
  blocks.emplace_back();
  return static_cast<std::uint32_t>(blocks.size() - 1);
}

void GivePlaceBack(std::uint32_t place) {
  blocks[place].nextFree = 0;
  // After 1024 uses of the same index, an old Handle would match a new block. So the index goes to the end of the free
  // list.
  (lastFree ? blocks[lastFree].nextFree : firstFree) = place;
  lastFree = place;
}

} // namespace

// Makes a block with a copy of the bytes, or with zeros when `bytes` is null.
static Handle NewHandle(const void *bytes, std::int32_t size) {
  void *data = nullptr;
  if (size >= 0 && size <= LargestHandle) data = bytes && size ? std::malloc(size) : std::calloc(1, size ? size : 1);
  const std::uint32_t place = data ? TakePlace() : 0;
  if (!place) {
    std::free(data);
    M4ErrorLogged("GlobalAlloc failed: " + std::to_string(size));
    return {};
  }
  if (bytes) std::memcpy(data, bytes, size);
  Block &block = blocks[place];
  block.data = data;
  block.size = size;
  block.locks = 0;
  inUse++;
  return {static_cast<std::uint32_t>(block.uses) << PlaceBits | place};
}

Handle M4NewHandle(std::int32_t size) { return NewHandle(nullptr, size); }
Handle M4HandleFrom(const void *data, std::int32_t size) { return NewHandle(data, size); }

void M4DisposeHandle(Handle &handle) {
  if (Block *block = Find(handle)) {
    std::free(block->data);
    block->data = nullptr;
    block->uses = (block->uses + 1) & 0x3FF;
    GivePlaceBack(handle.number & PlaceMask);
    inUse--;
  }
  handle = {};
}

bool M4SetHandleSize(Handle handle, std::int32_t size) {
  Block *block = Find(handle);
  if (!block) return false;
  void *data = size >= 0 && size <= LargestHandle ? std::realloc(block->data, size ? size : 1) : nullptr;
  if (!data) {
    M4ErrorLogged("GlobalReAlloc failed (b==NULL): " + std::to_string(size));
    return false;
  }
  block->data = data;
  block->size = size;
  block->locks = 0;
  return true;
}

bool OM2SetSize(Handle &handle, std::int32_t size) { return M4SetHandleSize(handle, size); }

std::int32_t M4GetHandleSize(Handle handle) {
  const Block *block = Find(handle);
  return block ? block->size : 0;
}

void *M4HandleData(Handle handle) {
  const Block *block = Find(handle);
  return block ? block->data : nullptr;
}

void *M4LockHandle(Handle handle) {
  Block *block = Find(handle);
  if (!block) return nullptr;
  // Locks are only counted, so that tests find code that forgets to unlock.
  block->locks++;
  return block->data;
}

void M4UnlockHandle(Handle handle) {
  if (Block *block = Find(handle)) block->locks = 0;
}

void M4UnlockHandleOnce(Handle handle) {
  if (Block *block = Find(handle); block && block->locks) block->locks--;
}

int M4HandleLockCount(Handle handle) {
  const Block *block = Find(handle);
  return block && block->locks ? 1 : 0;
}

std::int32_t M4HandleFind(Handle handle, std::string_view pattern) {
  const std::string_view data(static_cast<const char *>(M4HandleData(handle)), M4GetHandleSize(handle));
  const std::size_t place = data.find(pattern);
  return place == std::string_view::npos ? 0 : static_cast<std::int32_t>(place);
}

void M4DuplicateHandle(Handle &handle) { handle = M4HandleFrom(M4HandleData(handle), M4GetHandleSize(handle)); }

std::size_t M4HandlesInUse() { return inUse; }
