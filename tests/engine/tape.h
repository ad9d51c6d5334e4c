// Stands between the database and its file and records every write, so that a test can restore the disk as it was at a
// power cut. It can also make reads and writes fail.
#pragma once

#include "database/engine/file.h"

#include <cerrno>
#include <functional>
#include <string>
#include <vector>

class Tape {
public:
  struct Entry {
    bool sync;
    std::uint64_t place;
    std::string data;
  };
  std::vector<Entry> entries;
  int readError = 0, writeError = 0; // the error that each read or write returns, unless 0
  std::uint64_t room = ~0ull;        // size of the disk in bytes; writes beyond it fail

  Tape() {
    coverFile = [this](std::unique_ptr<File> file) { return std::make_unique<Recorder>(*this, std::move(file)); };
  }
  ~Tape() { coverFile = {}; }
  Tape(const Tape &) = delete;

private:
  struct Recorder : File {
    Recorder(Tape &tape, std::unique_ptr<File> file) : tape(tape), file(std::move(file)) {}
    int read(std::uint64_t place, void *data, std::size_t size, std::size_t &read) override {
      return tape.readError ? tape.readError : file->read(place, data, size, read);
    }
    int write(std::uint64_t place, const void *data, std::size_t size) override {
      if (tape.writeError) return tape.writeError;
      if (place + size > tape.room) return ENOSPC;
      tape.entries.push_back({false, place, std::string(static_cast<const char *>(data), size)});
      return file->write(place, data, size);
    }
    int sync() override {
      if (tape.writeError) return tape.writeError;
      tape.entries.push_back({.sync = true, .place = 0, .data = {}});
      return 0; // no real sync, as the test's folder need not survive
    }
    std::uint64_t size() override { return file->size(); }
    void cut(std::uint64_t size) override { file->cut(size); }

    Tape &tape;
    std::unique_ptr<File> file;
  };
};

// Simulates a power cut after each entry, and calls `look` with the content that the disk may have then: everything
// from before the last sync, and only some of the sectors that were written since.
void PullThePlugEverywhere(const std::vector<Tape::Entry> &entries, std::string disk,
                           const std::function<void(std::size_t entry, const std::string &disk)> &look);
