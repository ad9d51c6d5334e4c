// Small functions that several purchase windows use.
#pragma once

#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "windows/window/events.h"

// The flag as it is stored in the database, even if the user has changed it in the window since.
template <class T> bool StoredFlag(Window window, std::int16_t T::*flag) {
  return WindowRecordState(window) != RecordState::newRecord && Loaded<T>(window).*flag;
}

template <class T> void WarnOfSecondLock(const T &document) {
  if (IsDateBeforeSecondLock(document.TransDate, T::number)) ShowLangMessage(msg::DateBeforeSecondLock);
}
