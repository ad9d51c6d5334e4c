#pragma once

#include "database/records/records.h"
#include "registers/AccountVc.h"
#include "registers/TransactionVc.h"

// Sets SourceType by the date of the transaction. Transactions that were typed into the ledger have the number of their
// fiscal year there, as they are numbered within their year. A stored transaction keeps its year and number until its
// date is changed.
void TakeFiscalYear(TransactionVc &transaction);

// Transactions that are stored without a check may not balance. The difference is posted on this account, where users
// notice it.
constexpr std::string_view accountOfDifferences = "9999";

// Stores a transaction without the checks for typed ones. If it does not balance, the difference is posted on account
// 9999. Number -1 becomes the next number of its series. Returns 0, or the message that says why it was not stored,
// such as that its number is taken or no fiscal year has its date.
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
