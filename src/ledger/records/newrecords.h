// Helpers for the rules `defaults` and `resetDuplicate` (database/records/rules.h), which fill in new records and
// copies.
#pragma once

#include "definitions/descriptions.h"

// Clears the number of a new document: it gets one when it is stored. But a program that works alone, without a network
// (RunMode::local), gives the next number at once, so that the user sees it.
void TakeNumberAway(Register number, void *document);
template <class T> void TakeNumberAway(T &document) { TakeNumberAway(T::number, &document); }
template <class T> void CopyUnapproved(T &document) {
  document.OKFlag = 0;
  TakeNumberAway(document);
}

// Sets all amounts of the record's header to blank (nothing entered). Its rows stay as they are.
void BlankAmounts(Register number, void *record);
template <class T> void BlankAmounts(T &record) { BlankAmounts(T::number, &record); }
