#include "reports/ledger/door.h"

void JoinLedgerReports() {
  static const Run runs[] = {
      {6, GeneralLedger},          {15, TransactionJournal}, {20, TrialBalance},     {24, TransactionChanges},
      {25, TransactionVouchers},   {61, AccountBalances},    {82, CustomerAccounts}, {83, ObjectResults},
      {122, SimulationVouchers},   {17, LedgerSetup},        {67, VATCodeCheck},     {123, ExchangeRates},
      {65, InvoicePostingJournal}, {112, PostingJournal},    {85, RecordCounts},
  };
  reports.add(runs);
  AddListings(VoucherListings());
  AddActions(VoucherActions());
}
