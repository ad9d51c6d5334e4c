// userBreak is set when the running job has to stop: the user has pressed Esc or cancelled a dialog, or its output
// failed.
//
// Every long loop calls PollUserBreak (definitions/needs.h), which looks for Esc, and ends when userBreak is set. The
// flag must not stop what the user does next. So every job, every script and every storing of a record runs inside an
// OwnBreak, which restores the flag at the end.
#pragma once

#include <utility>

inline bool userBreak = false;

// Clears userBreak until the end of the scope, and then restores its earlier value.
class OwnBreak {
public:
  OwnBreak() = default;
  ~OwnBreak() { userBreak = before_; }
  OwnBreak(const OwnBreak &) = delete;

private:
  const bool before_ = std::exchange(userBreak, false);
};
