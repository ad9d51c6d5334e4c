// Ledger transactions as rules store them.
#pragma once

#include "database/records/records.h"
#include "registers/AccountVc.h"
#include "registers/TransactionVc.h"

// One that is entered in the ledger is numbered within the fiscal year of its date, and has that as its source. It keeps
// both as long as its date stays, also when that has come to lie in another year.
void TakeFiscalYear(TransactionVc &transaction);

// What comes without a check is balanced on an account of its own, where it catches the eye.
constexpr std::string_view accountOfDifferences = "9999";

// Without the checks of those that are typed. What it lacks to balance goes to account 9999, and number -1 becomes the
// next one of its series. The answer is 0, or the number of the message that tells why it was not stored: its number is
// taken, or no fiscal year has its date.
int StoreLedgerTransaction(Record<TransactionVc> &transaction);

// The date of the last ledger transaction stored, empty before there was one.
extern tLongDate lastTransactionDate;
tLongDate NextTransactionDate(); // the next one is mostly for the same day; today for the first

// The day on which something was entered last, as reports tell it. An import may bring what is older, and a mistyped year or a
// wrong clock a day that is still to come.
void RememberRegistration(const tLongDate &date);

// An account of which a file tells no more than this, not stored yet. Its number tells its kind.
Record<AccountVc> ImportedAccount(std::string_view number, std::string_view name);
// Stores one unless the company has it, which the user is told at the end of the import.
void MakeMissingAccount(std::string_view number, std::string_view name);
