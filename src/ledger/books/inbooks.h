// Whether a document is in the books: its ledger transaction exists, or has been deleted with an old year. In that case
// the amounts are part of the opening balances, and the document itself still has its amount and rate.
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
