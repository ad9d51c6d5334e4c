// Whether the long work that runs has been broken off: with Esc, by giving up a dialog, or because its output failed.
//
// Every long loop ends on it (PollUserBreak in definitions/needs.h looks for Esc meanwhile). A break belongs to the work
// that it was meant for: every job, store, typed formula and script runs inside an OwnBreak, and none is left when the
// program waits for its user again.
#pragma once

#include <utility>

inline bool userBreak = false;

// The work that follows sees no earlier break, and its own ends with it.
class OwnBreak {
public:
  OwnBreak() = default;
  ~OwnBreak() { userBreak = before_; }
  OwnBreak(const OwnBreak &) = delete;

private:
  const bool before_ = std::exchange(userBreak, false);
};
