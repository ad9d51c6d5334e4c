// What new records and copies begin with. The rules of their register fill them in: `defaults` and `resetDuplicate`
// (database/records/rules.h), with these.
#pragma once

#include "core/date.h"
#include "registers/InvoiceVc.h"
#include "registers/POVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "registers/TransactionVc.h"

tLongDate Today();

// The date of the last ledger transaction stored, empty before there was one.
extern tLongDate lastTransactionDate;
tLongDate NextTransactionDate(); // the next one is mostly for the same day; today for the first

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

// Empty rows of a kind: amounts are blank where nothing was entered, links lead nowhere.
void InitRegisterRow(InvoiceVc::Row &row, int kind);
void InitRegisterRow(ShipVc::Row &row);
void InitRegisterRow(TransactionVc::Row &row, int kind);
void InitRegisterRow(PurchInvVc::Row &row, int kind);
void InitRegisterRow(SuppPayVc::Row &row, int kind);
void InitRegisterRow(POVc::Row &row, int kind);
