// A line of a statement is linked exactly when one row of the ledger that counts names it.
#pragma once

#include "ledger/books/entries.h"
#include "registers/BankLineVc.h"

inline bool NamesBankLine(const TransactionVc::Row &row) {
  return Counts(row) && row.BankTransNr != 0 && row.BankLineNr != 0;
}
inline bool NameSameBankLine(const TransactionVc::Row &a, const TransactionVc::Row &b) {
  return NamesBankLine(a) && NamesBankLine(b) && a.BankTransNr == b.BankTransNr && a.BankLineNr == b.BankLineNr;
}

inline bool IsLinkedTo(const BankLineVc &line, const TransactionVc &transaction) {
  return line.Linked && line.RefSourceType == transaction.SourceType && line.RefNumber == transaction.Number;
}

// The line that the row names; none where it is linked to another transaction, or another row names it too.
Record<BankLineVc> LineFor(const TransactionVc &transaction, const TransactionVc::Row &row);

// What the line does to the account at the bank; blank for a kind that is not known.
m4val DebitOf(const BankLineVc &line);
