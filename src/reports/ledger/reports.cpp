#include "reports/ledger/reports.h"

#include "reports/tables.h"

std::span<const Run> LedgerReports() {
  static const Run runs[] = {
      {6, GeneralLedger},       {15, TransactionJournal},  {20, TrialBalance},
      {24, TransactionChanges}, {25, TransactionVouchers}, {61, AccountBalances},
      {82, CustomerAccounts},   {83, ObjectResults},       {122, SimulationVouchers},
  };
  return runs;
}
