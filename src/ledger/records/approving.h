// Approving documents from a list.
//
//   Action<ExpenseVc>{.number = RecordActions::approveExpense, .run = ApproveAndStore<ExpenseVc>}
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"

// Stores a document that has been validated. Runs the business rules `beforeUpdate` and `afterUpdate`.
template <class T> void StoreWithRules(T &document, const T &stored, Recid id) {
  BeforeRecordUpdate(T::number, &document, &stored, id);
  StoreRecord(T::number, &document, true, id);
  AfterRecordUpdate(T::number, &document, &stored, id);
}

// Approves a document as if the user had ticked the flag and stored it: runs all business rules.
template <class T, std::int16_t T::*Flag = &T::OKFlag> ActionResult ApproveAndStore(T &document, Recid id) {
  if (document.*Flag) return ActionResult::done;
  const Record<T> stored(document);
  document.*Flag = 1;
  if (ValidateRecord(T::number, &document, &*stored)) return ActionResult::refused;
  StoreWithRules(document, *stored, id);
  // The caller stores the document again, as the rules that run after storing may have changed it.
  return ActionResult::changed;
}
