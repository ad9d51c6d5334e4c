#include "reports/ledger/reports.h"

#include "reports/tables.h"

std::span<const Run> LedgerReports() {
  static const Run runs[] = {
      {6, GeneralLedger},
      {20, TrialBalance},
  };
  return runs;
}
