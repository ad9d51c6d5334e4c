#include "reports/ledger/door.h"

void JoinLedgerReports() {
  static const Run runs[] = {
      {6, GeneralLedger},       {15, TransactionJournal},  {17, LedgerSetup},     {20, TrialBalance},
      {24, TransactionChanges}, {25, TransactionVouchers}, {61, AccountBalances}, {65, InvoicePostingJournal},
      {67, VATCodeCheck},       {82, CustomerAccounts},    {83, ObjectResults},   {85, RecordCounts},
      {112, PostingJournal},    {122, SimulationVouchers}, {123, ExchangeRates},
  };
  reports.add(runs);
  AddListings(VoucherListings());
  AddActions(VoucherActions());
}
