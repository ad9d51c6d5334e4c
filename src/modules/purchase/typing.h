// What the windows of this module have in common.
#pragma once

#include "ledger/money/amounts.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "modules/purchase/documents.h"
#include "windows/window/events.h"

// As the database has it, whatever the user has ticked since.
template <class T> bool StoredFlag(Window window, std::int16_t T::*flag) {
  return WindowRecordState(window) != RecordState::newRecord && Loaded<T>(window).*flag;
}

template <class T> void WarnOfSecondLock(const T &document) {
  if (IsDateBeforeSecondLock(document.TransDate, T::number)) ShowLangMessage(msg::DateBeforeSecondLock);
}

// One that is left empty becomes `otherwise`. The answer is whether it is another day now, with another rate.
template <class T> bool PostingDateStored(T &document, const tLongDate &otherwise, bool changed) {
  if (document.TransDate.empty())
    document.TransDate = otherwise;
  else if (!changed)
    return false;
  else
    WarnOfSecondLock(document);
  TakeRate(document);
  return true;
}
