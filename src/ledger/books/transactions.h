// Ledger transactions as rules store them.
#pragma once

#include "database/records/records.h"
#include "registers/TransactionVc.h"

// Without the checks of those that are typed. What it lacks to balance goes to account 9999, and number -1 becomes the
// next one of its series. The answer is 0, or the number of the message that tells why it was not stored: its number is
// taken, or no fiscal year has its date.
int StoreLedgerTransaction(Record<TransactionVc> &transaction);
