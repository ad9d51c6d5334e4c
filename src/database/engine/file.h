// The file under the database: bytes at places, and the promise that they are on the disk.
//
// It is open once, locked against other programs for the whole time. Tests put a file of their own over the
// real one, which remembers what reached the disk when, or fails.
#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>

class File {
public:
  virtual ~File() = default;
  // 0, or the system's number of the error. What lies behind the end of the file reads as `read` bytes less.
  virtual int read(std::uint64_t place, void *data, std::size_t size, std::size_t &read) = 0;
  virtual void expect(std::uint64_t /*place*/, std::size_t /*size*/) {} // these are read soon; it does not wait
  virtual int write(std::uint64_t place, const void *data, std::size_t size) = 0;
  virtual int sync() = 0; // returns when everything written so far has reached the disk
  virtual std::uint64_t size() = 0;
  virtual void cut(std::uint64_t size) = 0; // gives the disk back what lies behind, if it can
};

// Lets the processor fetch memory while it goes on. The address need not be valid.
inline void Prefetch(const void *memory, std::size_t size) {
  constexpr std::size_t cacheLine = 64;
  for (std::size_t done = 0; done < size; done += cacheLine)
    __builtin_prefetch(static_cast<const char *>(memory) + done, 0, 0);
}

// The answers are those of D4OpenDatabase. A file that is made replaces what had its name, unless that is in use.
int OpenFile(const std::filesystem::path &name, bool make, std::unique_ptr<File> &file);

// When set, every file opened is passed through it.
extern std::function<std::unique_ptr<File>(std::unique_ptr<File>)> coverFile;
