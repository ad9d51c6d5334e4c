// Expenses that persons pay for the company, and the company's payments to these persons.
//
// Each person has an account of his own, which approved expenses credit and posted payments debit. Nothing ties a
// payment to an expense. The history of a person lists both: an expense once it is approved, a payment as soon as it is
// stored.
#pragma once

#include "ledger/books/posting.h"
#include "registers/ExpenseVc.h"
#include "registers/PersPayVc.h"
#include "registers/UserVc.h"

inline bool Counts(const ExpenseVc::Row &row) { return row.RowKind == 1 && !row.Excluded; }
inline bool Counts(const PersPayVc::Row &row) { return row.RowKind == 1 && !row.Excluded; }

// Sets VATVal to the VAT that is included in `Sum`. With the VAT code for purchases from the EU, VATVal is 0: the
// seller charges no VAT, and the company owes it itself.
void WorkOutVat(ExpenseVc::Row &row);

void TakeAccount(ExpenseVc::Row &row); // copies the account's name and VAT code into the row

// When a person is paid in full, the debt and the payments may still differ in home currency, as exchange rates change.
// Returns this gain, or a loss below 0. Returns 0 if he is not paid in full. An expense is passed as a negative
// payment, as it raises the debt.
m4val ExchangeGainOf(std::string_view person, std::string_view currency, const tLongDate &day, const m4val &paid,
                     const m4val &paidAtHome);
void PostExchangeGain(Posting &posting, const UserVc &person, const m4val &gain);

Posting PostingOf(const ExpenseVc &expense);
Posting PostingOf(const PersPayVc &payment);
