// Declares the ledger reports, and JoinLedgerReports(), which adds them to the list of reports.
#pragma once

#include "documents/print.h"
#include "ledger/records/actions.h"
#include "output/runs.h"

void JoinLedgerReports();

void GeneralLedger(RcVc &spec);
void TrialBalance(RcVc &spec);
void AccountBalances(RcVc &spec);
void ObjectResults(const RcVc &spec);
void CustomerAccounts(const RcVc &spec);
void PostingJournal(const RcVc &spec);
void InvoicePostingJournal(const RcVc &spec);
void LedgerSetup(const RcVc &spec);
void VATCodeCheck(const RcVc &spec);
void ExchangeRates(const RcVc &spec);
void TransactionJournal(RcVc &spec);
void TransactionChanges(const RcVc &spec);
void TransactionVouchers(const RcVc &spec);
void SimulationVouchers(const RcVc &spec);
void RecordCounts(const RcVc &spec);

// The commands that print a ledger transaction as a voucher: VoucherListings() for its window, VoucherActions() for the
// list of transactions. Both also have the command for simulations (transactions that are not in the ledger yet).
std::span<const Listing> VoucherListings();
std::span<const RecordAction> VoucherActions();
