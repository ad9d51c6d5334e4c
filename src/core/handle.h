// Handles: blocks of memory that are named by a number instead of an address.
//
// A record has its rows in such a block. Stored records have only four bytes to name it, too few for an address. So a
// Handle is an index into a table of blocks, together with a count of how often that index has been reused. By this
// count, functions recognise a Handle whose block was freed, and treat it as an empty one.
//
// The caller that makes a Handle has to free it, or pass it to an owner that does. Business rules use Record<T>
// (definitions/record.h) or OwnedHandle, which free it by themselves.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <utility>

struct Handle {
  std::uint32_t number = 0; // 0: no block

  // True unless the Handle is empty or DetachedRows (all bits set). The block may have been freed already.
  explicit operator bool() const { return number != 0 && number != 0xFFFFFFFF; }
  friend bool operator==(Handle, Handle) = default;
};

// To read a record without its rows, set the rows field of the buffer to DetachedRows before you read into it.
constexpr Handle DetachedRows{0xFFFFFFFF};

constexpr std::int32_t LargestHandle = 1 << 30;

// Makes a block of zeros. If the size is negative or above LargestHandle, or if there is not enough memory, logs and
// shows an error, and returns an empty Handle.
Handle M4NewHandle(std::int32_t size);
// Frees the block and clears the variable. Does nothing when there is no block.
void M4DisposeHandle(Handle &handle);
// Resizes the block. The Handle stays valid, and the bytes that fit are kept; the content of added bytes is undefined.
// Returns false if nothing was changed.
bool OM2SetSize(Handle &handle, std::int32_t size);
bool M4SetHandleSize(Handle handle, std::int32_t size);
std::int32_t M4GetHandleSize(Handle handle);

// Returns the address of the data, or null if there is no block. The address is valid until the block is resized or
// freed.
void *M4LockHandle(Handle handle);
void M4UnlockHandle(Handle handle);
void M4UnlockHandleOnce(Handle handle);
int M4HandleLockCount(Handle handle); // 1 if the block has any locks, else 0

// The address without a lock. Use it only if nothing else is called while the address is needed.
void *M4HandleData(Handle handle);
template <class T> std::span<T> HandleItems(Handle handle) {
  return {static_cast<T *>(M4HandleData(handle)), static_cast<std::size_t>(M4GetHandleSize(handle)) / sizeof(T)};
}

// Returns the offset of the first match in the data. Returns 0 both for a match at the beginning and for no match.
std::int32_t M4HandleFind(Handle handle, std::string_view pattern);
// Makes a copy of the block, and sets `handle` to the copy. Does not free the original block.
void M4DuplicateHandle(Handle &handle);
Handle M4HandleFrom(const void *data, std::int32_t size);

// How many blocks exist; tests compare it to find leaks.
std::size_t M4HandlesInUse();

// Owns a block, and frees it when destroyed.
class OwnedHandle {
public:
  OwnedHandle() = default;
  explicit OwnedHandle(Handle handle) : handle_(handle) {}
  OwnedHandle(OwnedHandle &&other) noexcept : handle_(std::exchange(other.handle_, {})) {}
  OwnedHandle &operator=(OwnedHandle &&other) noexcept {
    std::swap(handle_, other.handle_);
    return *this;
  }
  ~OwnedHandle() { M4DisposeHandle(handle_); }

  Handle get() const { return handle_; }
  Handle &variable() { return handle_; } // for functions that set or change a Handle
  Handle release() { return std::exchange(handle_, {}); }
  explicit operator bool() const { return bool(handle_); }

private:
  Handle handle_;
};
