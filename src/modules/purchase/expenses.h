// What persons lay out for the company, and its payments to them.
//
// Each person has an account of his own, which approved expenses credit and posted payments debit. Nothing ties a payment
// to an expense. The history of a person lists both: an expense once it is approved, a payment as soon as it is stored.
#pragma once

#include "ledger/books/posting.h"
#include "registers/ExpenseVc.h"
#include "registers/PersPayVc.h"

inline bool Counts(const ExpenseVc::Row &row) { return row.RowKind == 1 && !row.Excluded; }
inline bool Counts(const PersPayVc::Row &row) { return row.RowKind == 1 && !row.Excluded; }

void WorkOutVat(ExpenseVc::Row &row); // what its amount holds of it

Posting PostingOf(const ExpenseVc &expense);
Posting PostingOf(const PersPayVc &payment);
