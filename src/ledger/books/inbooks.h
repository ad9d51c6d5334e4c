// Whether a document is in the books. It has its ledger transaction there, or that was cleared away with its year: then its
// amounts stand in the opening balances, and its own amount and rate tell what they were.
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
