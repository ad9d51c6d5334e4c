// What goes wrong deep inside the engine ends the whole call: it travels as an exception up to the public call,
// which undoes the hold and tells the user (holds.h). None leaves the engine.
#pragma once

#include <cstdint>
#include <string>

struct Failure {
  enum Kind {
    refused, // no room, or too large: the last state is good, and the work goes on
    disk,    // reading or writing failed: nothing may be written any more
    damaged, // the file contradicts itself
  };
  Kind kind;
  std::string message;
};

// Goes on after 0, else throws what the system's error number means.
void CheckDisk(int error);
void CheckRead(int error, std::uint64_t place); // names the place in the file
[[noreturn]] inline void Damaged(std::string message) { throw Failure{Failure::damaged, std::move(message)}; }
// When something in there cannot be read, the message tells of which register or settings it is.
template <class Work> auto NamingFailures(const std::string &name, Work work) {
  try {
    return work();
  } catch (const Failure &failure) {
    if (failure.kind == Failure::refused) throw;
    throw Failure{failure.kind, failure.message + " (" + name + ")"};
  }
}
