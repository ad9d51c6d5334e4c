#include "ledger/records/jobs.h"

#include "database/records/room.h"
#include "ledger/records/numbers.h"
#include "messages/Common.h"
#include "output/documentcount.h"
#include "output/runs.h"

namespace {

bool TellsOfTooManyRows(Register number, const void *record) {
  if (HasRoomForRows(number, record)) return false;
  FailRun(msg::TooManyRows, RowsThatFit(number));
  return true;
}

// Stores the document and the changes of `mark` in one database transaction, so that no order is invoiced twice.
bool StoreInOneHold(Register number, void *document, Recid &id, std::int32_t series,
                    const std::function<void()> &before, const MarkSources &mark) {
  if (!TellsOfTooManyRows(number, document) && DrawNumber(number, document, series) == 0) {
    // All checks are done. From here on, only the database can fail, for example because the disk is full.
    BeginDbUpdate();
    if (before) before();
    const bool stored = InsertRecordUnchecked(number, document, &id);
    if (stored && mark) mark();
    if (EndDbUpdate() && stored) {
      CountDocuments();
      return true;
    }
  }
  id = NoRecord;
  runFailed = true;
  return false;
}

} // namespace

bool StoreJobDocument(Register number, void *document, Recid &id, const MarkSources &mark, std::int32_t series) {
  return StoreInOneHold(number, document, id, series, {}, mark);
}

// `sources` lists the order rows and work that the invoice is made from. It is stored before the invoice, since the
// business rules of invoices read it.
bool StoreJobInvoice(Record<InvoiceVc> &invoice, Record<InvSourceVc> &sources, const MarkSources &mark,
                     std::int32_t series) {
  const auto storeList = [&] {
    if (sources.rows().empty()) return;
    sources->DocKind = InvoiceVc::number;
    sources->DocNr = invoice->SerNr;
    InsertOrUpdateRecord(InvSourceVc::number, sources.buffer(), true, &sources.id);
  };
  return !TellsOfTooManyRows(InvSourceVc::number, sources.buffer()) &&
         StoreInOneHold(InvoiceVc::number, invoice.buffer(), invoice.id, series, storeList, mark);
}
