#include "exchange/ledger/door.h"

#include "exchange/import/import.h"

void JoinLedgerFiles() {
  const Run out[] = {
      {128, [](RcVc &spec) { spec.Opt11 ? ExportTransactionRowFile(spec) : ExportTransactionFile(spec); }},
      {137, ExportAccountMonths},
      {138, ExportAccountClosing},
      {139, ExportKeyFigures},
      {149, ExportAccountBalances},
      {163, ExportLedgerFixedWidth},
      {165, ExportTransactions},
  };
  const Run in[] = {
      {4, ImportFixedColumnLedger},
      {7, ImportTransactionRows},
  };
  exports.add(out);
  imports.add(in);
}
