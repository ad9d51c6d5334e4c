// What a SIE file does to the ledger.
#pragma once

#include "exchange/sie/file.h"

// The transactions of a file of type 4.
void StoreVouchers(const SieFile &file, IncomingLedger &ledger);
// One for a day of the file's years, which gets a fiscal year if it lacks one.
bool StoreInYearOfFile(const SieFile &file, IncomingLedger &ledger, Record<TransactionVc> &transaction);

// The vouchers, and what it takes besides for the accounts to stand as the file says.
void StoreBooks(const SieFile &file, IncomingLedger &ledger);
