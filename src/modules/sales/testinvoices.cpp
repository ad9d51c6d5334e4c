// A job for trying things out: fills a company with draft invoices, in which random customers buy random items.
#include "core/services.h"
#include "ledger/money/terms.h"
#include "ledger/records/numbers.h"
#include "messages/Common.h"
#include "messages/Records.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/jobs.h"
#include "output/documentcount.h"
#include "output/runs.h"

namespace {

template <class T> Record<T> RandomRecord() {
  Record<T> record;
  ReadNthRecord(T::number, M4Random(1, std::max(CountRecords(T::number), 2)), record.buffer(), &record.id);
  return record;
}

bool StoreRandomInvoice(std::int32_t number, const tLongDate &date) {
  auto invoice = NewRecord<InvoiceVc>();
  invoice->SerNr = number;
  invoice->InvDate = invoice->TransDate = date;
  TakeCustomer(*RandomRecord<CustVc>(), *invoice);
  ApplyPaymentTerms(*invoice);
  for (int rows = M4Random(1, 10); rows > 0; rows--)
    AddRow(*invoice, RowOfItem(*invoice, RandomRecord<ItemVc>()->Code, M4Random(1, 20)));
  SumTotals(*invoice);
  return InsertRecordUnchecked(invoice);
}

} // namespace

void CreateTestInvoices(const RcVc &spec) {
  if (CountRecords(CustVc::number) == 0 || CountRecords(ItemVc::number) == 0) return;
  M4SeedRandom();
  const int asked = TextToInt(spec.SelText1), count = asked > 0 ? asked : M4Random(1, 100);
  const tLongDate firstDay = spec.sStartDate.empty() ? Today() : spec.sStartDate;
  const int days = std::max(DateDiffDays(spec.sEndDate, firstDay), 1);
  std::int32_t number =
      spec.SelText3.empty() ? NextSerialNumber(InvoiceVc::number, firstDay) : TextToInt(spec.SelText3);
  if (number < 1) return FailRun(spec.SelText3.empty() ? msg::NumberSeriesFull : msg::OutsideNumberSeries);
  for (int made = 0; made < count && !PollUserBreak(); made++, number++) {
    if (Exists<InvoiceVc>(number)) return FailRun(msg::RecordExists);
    if (!StoreRandomInvoice(number, DateAddDays(firstDay, M4Random(0, days)))) return;
    CountDocuments();
    if (number == INT32_MAX) return;
  }
}
