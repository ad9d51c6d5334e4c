// The functions that run database work: they catch a Failure that the work throws, and undo its changes.
#pragma once

#include "database/engine/engine.h"
#include "database/engine/failure.h"

bool InHold();
// False if a change in the running database transaction has failed. Then later changes in the transaction do nothing.
bool HoldIsGood();
// Undoes the running database transaction and shows a message. If the file is damaged, this may end the program
// (D4DamageStop).
void Fail(const Failure &failure);

// Runs `work`, which changes the database. If no database transaction is running, `work` gets one of its own. Returns
// false if the changes were undone.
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

// Runs `work`, which only reads. If it fails, shows a message and returns: variables that `work` did not set keep their
// values.
template <class Work> void Look(Work work) {
  if (!D4DatabaseIsOpen()) return;
  try {
    work();
  } catch (const Failure &failure) {
    Fail(failure);
  }
}
