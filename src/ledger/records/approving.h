// Approving documents from a list.
//
//   Action<ExpenseVc>{.number = RecordActions::approveExpense, .run = ApproveAndStore<ExpenseVc>}
#pragma once

#include "database/records/rules.h"
#include "ledger/records/actions.h"

// One that has been checked, with the rules of an update.
template <class T> void StoreWithRules(T &document, const T &stored, Recid id) {
  BeforeRecordUpdate(T::number, &document, &stored, id);
  StoreRecord(T::number, &document, true, id);
  AfterRecordUpdate(T::number, &document, &stored, id);
}

// Sets the flag as a user would who ticks it and stores the document: with the rules of that store, those of other modules
// too, in their order. As a changed one it is stored once more, with what the last of them have noted in it.
template <class T, std::int16_t T::*Flag = &T::OKFlag> ActionResult ApproveAndStore(T &document, Recid id) {
  if (document.*Flag) return ActionResult::done;
  const Record<T> stored(document);
  document.*Flag = 1;
  if (ValidateRecord(T::number, &document, &*stored)) return ActionResult::refused;
  StoreWithRules(document, *stored, id);
  return ActionResult::changed;
}
