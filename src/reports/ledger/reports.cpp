#include "reports/ledger/reports.h"

#include "reports/tables.h"

std::span<const Run> LedgerReports() {
  static const Run runs[] = {
      {20, TrialBalance},
  };
  return runs;
}
