// userBreak: the running job was broken off, because the user pressed Esc or cancelled a dialog, or its output failed.
//
// Every long loop calls PollUserBreak (definitions/needs.h), which looks for Esc, and ends when userBreak is set. The
// flag applies only to the work that was broken off: every job, store, typed formula and script runs inside an
// OwnBreak, so the flag is clear again when the program waits for its user.
#pragma once

#include <utility>

inline bool userBreak = false;

// Clears userBreak for the work that follows, and restores its earlier value at the end of the scope.
class OwnBreak {
public:
  OwnBreak() = default;
  ~OwnBreak() { userBreak = before_; }
  OwnBreak(const OwnBreak &) = delete;

private:
  const bool before_ = std::exchange(userBreak, false);
};
