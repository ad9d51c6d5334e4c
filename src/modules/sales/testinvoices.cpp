// The maintenance that fills a company with invoices for trying things out: random customers buy random items. None of
// them is approved.
#include "core/services.h"
#include "ledger/money/prices.h"
#include "ledger/money/terms.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/door.h"

namespace {

template <class T> Record<T> RandomRecord() {
  Record<T> record;
  ReadNthRecord(T::number, M4Random(1, std::max(CountRecords(T::number), 2)), record.buffer(), &record.id);
  return record;
}

void AddRandomRow(InvoiceVc &invoice) {
  InvoiceVc::Row row;
  InitRegisterRow(row, SalesRow::item);
  row.ArtCode = RandomRecord<ItemVc>()->Code;
  row.Quant = M4Random(1, 20);
  const ItemPrice found = LookupItemPrice(row.ArtCode, row.Quant, TermsOf(invoice));
  row.Spec = found.text;
  row.Price = found.price;
  row.vRebate = found.discount;
  row.RowCost = found.cost;
  row.SalesAcc = found.salesAccount;
  row.VATCode = found.vatCode;
  row.Objects = found.item->Objects;
  row.PriceUnit = found.item->PriceQty;
  row.Recipe = RecipeOfSale(*found.item);
  SetSum(row);
  SetMargin(invoice, row);
  AddRow(invoice, row);
}

bool StoreRandomInvoice(std::int32_t number, const tLongDate &date) {
  auto invoice = NewRecord<InvoiceVc>();
  invoice->SerNr = number;
  invoice->InvDate = invoice->TransDate = date;
  const auto customer = RandomRecord<CustVc>();
  TakeAddressee(*customer, *invoice);
  TakeTerms(*customer, *invoice);
  invoice->ExchRate = GetExchangeRate(invoice->CurncyCode, date);
  invoice->InclVAT = GetPriceListMode(invoice->CustCat, invoice->PriceList);
  ApplyPaymentTerms(*invoice);
  for (int rows = M4Random(1, 10); rows > 0; rows--) AddRandomRow(*invoice);
  SumTotals(*invoice);
  return InsertRecordUnchecked(invoice);
}

void CreateTestInvoices(RcVc &spec) {
  if (CountRecords(CustVc::number) == 0 || CountRecords(ItemVc::number) == 0) return;
  M4SeedRandom();
  const int asked = TextToInt(spec.SelText1), count = asked > 0 ? asked : M4Random(1, 100);
  const tLongDate firstDay = spec.sStartDate.empty() ? Today() : spec.sStartDate;
  const int days = std::max(DateDiffDays(spec.sEndDate, firstDay), 1);
  std::int32_t number =
      spec.SelText3.empty() ? NextSerialNumber(InvoiceVc::number, firstDay) : TextToInt(spec.SelText3);
  if (number < 1) return ShowLangMessage(spec.SelText3.empty() ? msg::NumberSeriesFull : msg::OutsideNumberSeries);
  for (int made = 0; made < count && !PollUserBreak(); made++, number++) {
    if (Exists<InvoiceVc>(number)) return ShowLangMessage(msg::RecordExists);
    if (!StoreRandomInvoice(number, DateAddDays(firstDay, M4Random(0, days)))) return;
    if (number == INT32_MAX) return;
  }
}

} // namespace

std::span<const Run> SalesMaintenances() {
  static const Run runs[] = {{6, CreateTestInvoices}};
  return runs;
}
