// What new records and copies begin with. The rules of their register fill them in: `defaults` and `resetDuplicate`
// (database/records/rules.h), with these.
#pragma once

#include "definitions/descriptions.h"

// Not numbered yet: a document gets its number when it is stored. Only a program without any network (RunMode::local)
// gives it at once, by the date that the document has.
void TakeNumberAway(Register number, void *document);
template <class T> void TakeNumberAway(T &document) { TakeNumberAway(T::number, &document); }
template <class T> void CopyUnapproved(T &document) {
  document.OKFlag = 0;
  TakeNumberAway(document);
}

// Nothing entered, in any amount of the record. Its rows stay.
void BlankAmounts(Register number, void *record);
template <class T> void BlankAmounts(T &record) { BlankAmounts(T::number, &record); }
