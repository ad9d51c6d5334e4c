// An error inside the engine is thrown as a Failure. The function that the rest of the program has called catches it,
// undoes the database transaction and shows a message (holds.h). No exception leaves the engine.
#pragma once

#include <cstdint>
#include <string>

struct Failure {
  enum Kind {
    refused, // no room, or a record is too large: the change is undone, and the program goes on
    disk,    // reading or writing failed: nothing may be written any more
    damaged, // two places in the file contradict each other
  };
  Kind kind;
  std::string message;
};

// `error` is an error number of the system (errno). Both functions do nothing if it is 0, and otherwise throw a Failure
// that describes it.
void CheckDisk(int error);
void CheckRead(int error, std::uint64_t place); // the message names the position in the file
[[noreturn]] inline void Damaged(std::string message) { throw Failure{Failure::damaged, std::move(message)}; }
// If `work` fails to read something, adds the name of the register or of the settings to the message.
template <class Work> auto NamingFailures(const std::string &name, Work work) {
  try {
    return work();
  } catch (const Failure &failure) {
    if (failure.kind == Failure::refused) throw;
    throw Failure{failure.kind, failure.message + " (" + name + ")"};
  }
}
