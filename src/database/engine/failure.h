// An error deep inside the engine ends the whole call. It is thrown as a Failure up to the public call, which undoes
// the hold and shows a message (holds.h). No exception leaves the engine.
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

// These return if `error` is 0, else they throw what the system's error number means.
void CheckDisk(int error);
void CheckRead(int error, std::uint64_t place); // the message names the place in the file
[[noreturn]] inline void Damaged(std::string message) { throw Failure{Failure::damaged, std::move(message)}; }
// If something cannot be read in `work`, adds `name` to the message: the register or settings block that it belongs to.
template <class Work> auto NamingFailures(const std::string &name, Work work) {
  try {
    return work();
  } catch (const Failure &failure) {
    if (failure.kind == Failure::refused) throw;
    throw Failure{failure.kind, failure.message + " (" + name + ")"};
  }
}
