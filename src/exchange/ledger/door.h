// JoinLedgerFiles adds exports and imports to the program: for ledger transactions, and for the balances of accounts.
#pragma once

#include "registers/RcVc.h"

void JoinLedgerFiles();

// rowfiles.cpp
void ExportTransactionFile(const RcVc &spec);
void ExportTransactionRowFile(const RcVc &spec);
void ImportTransactionRows(const RcVc &spec);
// fixedcolumns.cpp
void ExportLedgerFixedWidth(const RcVc &spec);
void ImportFixedColumnLedger(const RcVc &spec);
// marked.cpp
void ExportTransactions(const RcVc &spec);
// figures.cpp
void ExportAccountMonths(const RcVc &spec);
void ExportAccountClosing(const RcVc &spec);
void ExportAccountBalances(const RcVc &spec);
void ExportKeyFigures(const RcVc &spec);
