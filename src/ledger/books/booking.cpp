// A record with amounts on accounts is entered in the balances and in the account index when it is stored. When it is
// changed or deleted, its old amounts are taken out of the balances.
#include "ledger/books/accountindex.h"
#include "ledger/books/balances.h"
#include "ledger/door.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/actions.h"

namespace {

// Marks the record as entered in the account index (IndexDone) and in the balances (PostDone). This is done in advance:
// the record is entered there right after it is stored.
template <class T> void Mark(T &record) {
  SumRows(record);
  record.IndexDone = record.PostDone = IsBookedItself(record);
}

template <class T> void TakeOut(const T &record) {
  if (record.PostDone) TakeOutOfBalances(record);
}

template <class T> void Enter(const T &record, Recid id, bool isNew) {
  if (!record.PostDone) return;
  PostToBalances(record);
  IndexRecord(record, id, isNew);
}

// An imported record may replace a stored one. Then the amounts of the stored one are taken out of the balances.
template <class T> void MarkImported(T &record) {
  Recid id;
  if (Record<T> replaced; RecordExists(T::number, &record, &id) && ReadRecordById(T::number, id, replaced.buffer()))
    TakeOut(*replaced);
  Mark(record);
}

template <class T> Rules<T> BookedRecord() {
  return {
      .beforeInsert = Mark,
      .afterInsert = [](T &record, Recid id) { Enter(record, id, true); },
      .beforeUpdate =
          [](T &record, const T &stored, Recid) {
            TakeOut(stored);
            Mark(record);
          },
      .afterUpdate = [](T &record, const T &, Recid id) { Enter(record, id, false); },
      .onDelete = TakeOut,
      .prepareImport = MarkImported,
      .afterImport = [](T &record, Recid id) { Enter(record, id, false); },
  };
}

// For records that are not in the account index yet: adds them.
template <class T> Action<T> IndexLater(int number) {
  return {
      .number = number,
      .mayRun = [](const T &record) { return !record.IndexDone; },
      .run =
          [](T &record, Recid id) {
            IndexRecord(record, id);
            record.IndexDone = 1;
            return ActionResult::changed;
          },
  };
}

ActionResult PostLater(TransactionVc &transaction, Recid) {
  PostToBalances(transaction);
  transaction.PostDone = 1;
  return ActionResult::changed;
}

} // namespace

std::span<const RegisterRules> BookingRules() {
  static const RegisterRules rules[] = {
      BookedRecord<TransactionVc>(),
      BookedRecord<SimulationVc>(),
      BookedRecord<AccAmountVc>(),
      BookedRecord<PaySlipVc>(),
  };
  return rules;
}

std::span<const RecordAction> BookingActions() {
  static const RecordAction actions[] = {
      IndexLater<TransactionVc>(RecordActions::indexTransaction),
      IndexLater<SimulationVc>(RecordActions::indexSimulation),
      IndexLater<AccAmountVc>(RecordActions::indexAccountAmounts),
      IndexLater<PaySlipVc>(RecordActions::indexPaySlip),
      Action<TransactionVc>{.number = RecordActions::postTransaction,
                            .mayRun = [](const TransactionVc &transaction) { return !transaction.PostDone; },
                            .run = PostLater},
  };
  return actions;
}
