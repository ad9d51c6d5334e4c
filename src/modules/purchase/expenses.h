// What persons lay out for the company, and its payments to them.
//
// Each person has an account of his own, which approved expenses credit and posted payments debit. Nothing ties a payment
// to an expense. The history of a person lists both: an expense once it is approved, a payment as soon as it is stored.
#pragma once

#include "ledger/books/posting.h"
#include "registers/ExpenseVc.h"
#include "registers/PersPayVc.h"
#include "registers/UserVc.h"

inline bool Counts(const ExpenseVc::Row &row) { return row.RowKind == 1 && !row.Excluded; }
inline bool Counts(const PersPayVc::Row &row) { return row.RowKind == 1 && !row.Excluded; }

// What its amount holds of it. With the code for purchases from the EU nobody has charged any: the company owes it itself.
void WorkOutVat(ExpenseVc::Row &row);

void TakeAccount(ExpenseVc::Row &row); // which brings its name and VAT code

// Claims and payments in a currency have different rates. When all is settled in it, what they have left on the account of
// the person goes to the exchange gains or losses.
//
// What a document of that day that pays that much will have to post: above 0 a gain. An expense pays less than 0. The answer
// is 0 while something stays owed on either side. A late payment also settles what was owed on its own day, and with it what
// later payments had not settled.
m4val ExchangeGainOf(std::string_view person, std::string_view currency, const tLongDate &day, const m4val &paid,
                     const m4val &paidAtHome);
void PostExchangeGain(Posting &posting, const UserVc &person, const m4val &gain);

Posting PostingOf(const ExpenseVc &expense);
Posting PostingOf(const PersPayVc &payment);
