// Approving documents from a list.
//
//   Action<ExpenseVc>{.number = RecordActions::approveExpense, .run = SetAsByStore<ExpenseVc, &ExpenseVc::OKFlag>}
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"

// The action that sets a flag as a user would who ticks it and stores the document. It runs the rules of that store, those
// of other modules too.
template <class T, std::int16_t T::*Flag> ActionResult SetAsByStore(T &document, Recid id) {
  if (document.*Flag) return ActionResult::done;
  const Record<T> stored(document);
  document.*Flag = 1;
  if (ValidateRecord(T::number, &document, &*stored)) return ActionResult::refused;
  BeforeRecordUpdate(T::number, &document, &*stored, id);
  StoreRecord(T::number, &document, true, id);
  AfterRecordUpdate(T::number, &document, &*stored, id);
  return ActionResult::done;
}

// The action that approves by the document's own check and leaves the store to its caller, so that `afterStore` follows.
template <class T, int (*Validate)(T &, const T *, Occasion)> ActionResult ApproveIfValid(T &document, Recid id) {
  if (document.OKFlag) return ActionResult::done;
  const Record<T> stored(document);
  document.OKFlag = 1;
  if (Validate(document, &*stored, Occasion::store)) return ActionResult::refused;
  BeforeRecordUpdate(T::number, &document, &*stored, id);
  AfterRecordUpdate(T::number, &document, &*stored, id);
  return ActionResult::changed;
}
