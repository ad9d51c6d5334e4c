// Stores the contents of a SIE file in the ledger.
#pragma once

#include "exchange/sie/file.h"

// Stores the vouchers of the file as ledger transactions. Only SIE files of type 4 have vouchers.
void StoreVouchers(const SieFile &file, IncomingLedger &ledger);
// Stores a transaction. If its date lies in a year of the file, but in no fiscal year of the company, a fiscal year is
// added to the company.
bool StoreInYearOfFile(const SieFile &file, IncomingLedger &ledger, Record<TransactionVc> &transaction);

// Stores the vouchers and the balances of the file. If the company has some of these amounts already, only the
// difference is stored.
void StoreBooks(const SieFile &file, IncomingLedger &ledger);
