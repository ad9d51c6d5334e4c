// Links between bank lines and ledger transactions. A bank line is linked as long as exactly one row of a ledger
// transaction names it in BankTransNr and BankLineNr. Rows that are struck out do not count.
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

// The bank line that the row names. Empty if the line is linked to another transaction, or if another row names it,
// too.
Record<BankLineVc> LineFor(const TransactionVc &transaction, const TransactionVc::Row &row);

// What the line adds to the bank account, below 0 for money that went out. Blank if its TypeCode is unknown.
m4val DebitOf(const BankLineVc &line);
