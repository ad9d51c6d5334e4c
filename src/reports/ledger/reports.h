// The reports of the ledger.
#pragma once

#include "registers/RcVc.h"

void GeneralLedger(RcVc &spec);
void TrialBalance(RcVc &spec);
void AccountBalances(RcVc &spec);
void ObjectResults(const RcVc &spec);
void CustomerAccounts(const RcVc &spec);
void TransactionJournal(RcVc &spec);
void TransactionChanges(const RcVc &spec);
void TransactionVouchers(const RcVc &spec);
void SimulationVouchers(const RcVc &spec);
