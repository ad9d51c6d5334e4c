// Whether a document is in the books: its ledger transaction exists, or was deleted together with its old year. In the
// second case, the document itself is still there, and its amounts are part of the opening balances.
#pragma once

#include "ledger/books/posting.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/periods.h"

template <class T> bool WasClearedAway(const T &document, std::int16_t source) {
  const tLongDate day = GetRecordDate(T::number, &document);
  return MayDeleteByDate(day) && IsPosted(source, day) && !Exists<TransactionVc>(source, document.SerNr);
}

template <class T> bool IsInBooks(const T &document, std::int16_t source) {
  return document.OKFlag && (Exists<TransactionVc>(source, document.SerNr) || WasClearedAway(document, source));
}
