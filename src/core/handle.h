// Handles: blocks of memory that are named by a number instead of an address.
//
// A record keeps its rows in a Handle, and a Handle has to fit the four bytes that stored records have
// room for. So it is an index into a table of blocks together with a count of how often that place has been
// used again; a Handle whose block is gone is recognised and treated as none.
//
// Whoever makes a Handle frees it, or gives it to an owner that does. Rule code owns nothing by hand: it
// uses Record<T> (definitions/record.h) or OwnedHandle.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <utility>

struct Handle {
  std::uint32_t number = 0; // 0: no block

  // True when it names something; says nothing about whether the block still exists.
  explicit operator bool() const { return number != 0 && number != 0xFFFFFFFF; }
  friend bool operator==(Handle, Handle) = default;
};

// What the rows field of a record holds while its rows are left out: a read fills only the fixed part.
constexpr Handle DetachedRows{0xFFFFFFFF};

constexpr std::int32_t LargestHandle = 1 << 30;

// A new block of zeros; none when the size is negative, above LargestHandle or memory is short, which is logged and shown.
Handle M4NewHandle(std::int32_t size);
// Frees the block and empties the variable. Nothing for no block.
void M4DisposeHandle(Handle &handle);
// Keeps the Handle and the bytes that fit; the content of added bytes is undefined. False: nothing changed.
bool OM2SetSize(Handle &handle, std::int32_t size);
bool M4SetHandleSize(Handle handle, std::int32_t size);
std::int32_t M4GetHandleSize(Handle handle);

// The address of the data, valid until the block is resized or freed; null for no block. Locks are counted
// so that a forgotten address can be found; resizing and freeing remove them.
void *M4LockHandle(Handle handle);
void M4UnlockHandle(Handle handle);
void M4UnlockHandleOnce(Handle handle);
int M4HandleLockCount(Handle handle); // 1 locked, 0 not

// The data without a lock, for work that calls nothing else meanwhile.
void *M4HandleData(Handle handle);
template <class T> std::span<T> HandleItems(Handle handle) {
  return {static_cast<T *>(M4HandleData(handle)), static_cast<std::size_t>(M4GetHandleSize(handle)) / sizeof(T)};
}

// Where the pattern first stands in the data; 0 also when it does not.
std::int32_t M4HandleFind(Handle handle, std::string_view pattern);
// Puts a private copy into the variable; the block that it named stays with its owner.
void M4DuplicateHandle(Handle &handle);
Handle M4HandleFrom(const void *data, std::int32_t size);

// How many blocks exist; tests compare it to find leaks.
std::size_t M4HandlesInUse();

// Frees its block at the end of its life.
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
  Handle &variable() { return handle_; } // for calls that make, resize or replace it
  Handle release() { return std::exchange(handle_, {}); }
  explicit operator bool() const { return bool(handle_); }

private:
  Handle handle_;
};
