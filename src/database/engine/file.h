// Reads and writes the bytes of the database file, and makes sure that they reach the disk.
//
// While the database is open, the file is locked against other programs. Tests wrap the real file in a File of their
// own, which records what has reached the disk, or fails on purpose.
#pragma once

#include <cstddef>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>

class File {
public:
  virtual ~File() = default;
  // Returns 0 or the system's error number. `read` gets the number of bytes read, which is lower than `size` at
  // the end of the file.
  virtual int read(std::uint64_t place, void *data, std::size_t size, std::size_t &read) = 0;
  // Lets the system load this part of the file into memory; does not wait for it.
  virtual void expect(std::uint64_t /*place*/, std::size_t /*size*/) {}
  virtual int write(std::uint64_t place, const void *data, std::size_t size) = 0;
  virtual int sync() = 0; // returns when everything written so far has reached the disk
  virtual std::uint64_t size() = 0;
  virtual void cut(std::uint64_t size) = 0; // shortens the file to `size`, if possible
};

// Lets the processor load this memory into its cache while the program goes on. The address need not be valid.
inline void Prefetch(const void *memory, std::size_t size) {
  constexpr std::size_t cacheLine = 64;
  for (std::size_t done = 0; done < size; done += cacheLine)
    __builtin_prefetch(static_cast<const char *>(memory) + done, 0, 0);
}

// Opens a database file and locks it. With `make`, creates the file, or empties an existing one that no program has
// open. Returns the same numbers as D4OpenDatabase.
int OpenFile(const std::filesystem::path &name, bool make, std::unique_ptr<File> &file);

// For tests: if set, every file that is opened is wrapped by this function.
extern std::function<std::unique_ptr<File>(std::unique_ptr<File>)> coverFile;
