// Helpers for the rules `defaults` and `resetDuplicate` (database/records/rules.h), which fill in new records and
// copies.
#pragma once

#include "definitions/descriptions.h"

// Clears the number of a document, which gets its number when it is stored. Only a program without any network
// (RunMode::local) gives the document a number at once, by the date that it has.
void TakeNumberAway(Register number, void *document);
template <class T> void TakeNumberAway(T &document) { TakeNumberAway(T::number, &document); }
template <class T> void CopyUnapproved(T &document) {
  document.OKFlag = 0;
  TakeNumberAway(document);
}

// Sets all amounts of the record's header to blank (nothing entered). Its rows stay as they are.
void BlankAmounts(Register number, void *record);
template <class T> void BlankAmounts(T &record) { BlankAmounts(T::number, &record); }
