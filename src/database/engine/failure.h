// An error deep inside the engine ends the whole call. It is thrown as a Failure up to the public call, which undoes
// the hold and shows a message (holds.h). No exception leaves the engine.
#pragma once

#include <cstdint>
#include <string>

struct Failure {
  enum Kind {
    refused, // no room, or a record is too large: the change is undone, and the program goes on
    disk,    // reading or writing failed: nothing may be written any more
    damaged, // the file contradicts itself
  };
  Kind kind;
  std::string message;
};

// Both return if `error` is 0. Otherwise they throw a Failure that says what this error number of the system means.
void CheckDisk(int error);
void CheckRead(int error, std::uint64_t place); // the message names the place in the file
[[noreturn]] inline void Damaged(std::string message) { throw Failure{Failure::damaged, std::move(message)}; }
// If something cannot be read in `work`, adds `name` to the message. It is the name of the register or settings block.
template <class Work> auto NamingFailures(const std::string &name, Work work) {
  try {
    return work();
  } catch (const Failure &failure) {
    if (failure.kind == Failure::refused) throw;
    throw Failure{failure.kind, failure.message + " (" + name + ")"};
  }
}
