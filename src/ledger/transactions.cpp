// Ledger transactions, simulations and account amounts.
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "ledger/periods.h"
#include "ledger/tables.h"
#include "registers/AccAmountVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"

namespace {

// Those entered in the ledger are numbered within their fiscal year.
bool IsTaken(TransactionVc &transaction) {
  if (transaction.Number == -1) return false;
  if (transaction.SourceType <= LastFiscalYearHandle) transaction.SourceType = FiscalYearHandle(transaction.TransDate);
  return RecordExists(TransactionVc::number, &transaction);
}

void BeginTransaction(TransactionVc &transaction) {
  transaction.RegDate = Today();
  transaction.TransDate = NextTransactionDate();
  TakeNumberAway(transaction);
}

// Struck out rows, and what later changes and other transactions left, belong to the original.
void CopyTransaction(TransactionVc &transaction) {
  transaction.RegDate = Today();
  transaction.SourceType = transaction.IndexDone = transaction.PostDone = 0;
  TakeNumberAway(transaction);
  for (int row = static_cast<int>(RowsOf(transaction).size()); row-- > 0;)
    if (const auto &old = RowsOf(transaction)[row]; old.RowKind != 1 || old.Excluded) RemoveRow(transaction, row);
}

template <class T> void KeepPosted(const T &stored, T &record) { Keep(stored, record, &T::IndexDone, &T::PostDone); }
template <class T> void BeginLedgerRecord(T &record) {
  record.TransDate = NextTransactionDate();
  TakeNumberAway(record);
}
template <class T> void ForgetPosted(T &record) { record.IndexDone = record.PostDone = 0; }
template <class T> void CopyLedgerRecord(T &record) {
  ForgetPosted(record);
  TakeNumberAway(record);
}

} // namespace

std::span<const RegisterRules> TransactionRules() {
  static const RegisterRules rules[] = {
      Rules<TransactionVc>{
          .taken = IsTaken,
          .keep = KeepPosted,
          .defaults = BeginTransaction,
          .resetDuplicate = CopyTransaction,
      },
      Rules<SimulationVc>{
          .keep = KeepPosted,
          .defaults = BeginLedgerRecord,
          .resetDuplicate = CopyLedgerRecord,
          .prepareImport = ForgetPosted,
      },
      Rules<AccAmountVc>{
          .keep = KeepPosted,
          .defaults = TakeNumberAway,
          .resetDuplicate = CopyLedgerRecord,
          .prepareImport = ForgetPosted,
      },
  };
  return rules;
}
