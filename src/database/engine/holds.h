// How a public call of the engine runs its work: the work may throw a Failure, which is caught here.
#pragma once

#include "database/engine/engine.h"
#include "database/engine/failure.h"

bool InHold();
// False once something in the outermost hold has failed. Then the rest of the hold changes nothing.
bool HoldIsGood();
// Undoes the outermost hold and shows a message. If the file is damaged, this may end the program (D4DamageStop).
void Fail(const Failure &failure);

// Runs `work`, which changes the database, in a hold of its own or as part of the present one. Returns false if the
// changes were undone.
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

// Runs `work`, which only reads. If it fails, the caller goes on with the values that its variables had before.
template <class Work> void Look(Work work) {
  if (!D4DatabaseIsOpen()) return;
  try {
    work();
  } catch (const Failure &failure) {
    Fail(failure);
  }
}
