#pragma once

#include "database/records/records.h"
#include "registers/AccountVc.h"
#include "registers/TransactionVc.h"

// Sets the fiscal year of a transaction that is new or has a new date. Transactions that were posted from documents
// have no fiscal year.
void TakeFiscalYear(TransactionVc &transaction);

// Transactions that are stored without a check may not balance. The difference is posted on this account, where users
// notice it.
constexpr std::string_view accountOfDifferences = "9999";

// Stores a transaction without the checks for those that a user enters. If `Number` is -1, it gets the next number.
// Returns 0, or the number of an error message.
int StoreLedgerTransaction(Record<TransactionVc> &transaction);

// The date of the last ledger transaction that was stored; empty if there was none.
extern tLongDate lastTransactionDate;
tLongDate NextTransactionDate(); // proposed for a new transaction: the day of the last one, or today

// Remembers the day of the last entry in the ledger, which reports show. Ignores days before the remembered one, and
// days after today, which come from a mistyped year or a wrong clock.
void RememberRegistration(const tLongDate &date);

// Makes an account, without storing it, for a number that an import uses. The first digits of the number decide its
// type.
Record<AccountVc> ImportedAccount(std::string_view number, std::string_view name);
// Stores an account with this number if the company has none. At the end of the import a message reports the new
// account.
void MakeMissingAccount(std::string_view number, std::string_view name);
