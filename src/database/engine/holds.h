// How a public call runs: its work may throw a Failure, and the caller gets an answer.
#pragma once

#include "database/engine/engine.h"
#include "database/engine/failure.h"

bool InHold();
// False once something in the outermost hold has failed: the rest of it does nothing.
bool HoldIsGood();
// Undoes the outermost hold, tells the user, and ends the program where that is due.
void Fail(const Failure &failure);

// Changes the database, as a hold of its own or as a part of the one around it. False: nothing was changed.
template <class Work> bool Change(Work work) {
  D4DiskHold();
  if (HoldIsGood()) {
    try {
      work();
    } catch (const Failure &failure) {
      Fail(failure);
    }
  }
  return D4DiskFlush();
}

// Only reads. The work leaves its result as it was when it fails.
template <class Work> void Look(Work work) {
  if (!D4DatabaseIsOpen()) return;
  try {
    work();
  } catch (const Failure &failure) {
    Fail(failure);
  }
}
