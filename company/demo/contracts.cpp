// Invoices that are made by jobs: contracts for rented tents and shop displays, and interest for a shop that pays late.
#include "demo.h"
#include "ledger/records/actions.h"
#include "modules/contracts/invoicing.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/jobs.h"

#include <cstdlib>

namespace {

void StoreServices() {
  for (const auto &[code, name, price] : {std::tuple("CARE", "Care of tents for hire, each a month", 85),
                                          {"DISPLAY", "Hire of a shop display, a month", 640}}) {
    auto item = NewRecord<ItemVc>();
    item->Code = code;
    item->Name = name;
    item->Unit = "PCS";
    item->Price = price;
    item->Group = "SERV";
    item->ItemType = ItemKind::plain;
    Enter(item);
  }
}

} // namespace

std::vector<Record<InvoiceVc>> RunAndSend(void (*job)(const RcVc &), const RcVc &spec) {
  Record<InvoiceVc> last;
  ReadNthRecordFromEnd(InvoiceVc::number, {}, 1, last.buffer(), &last.id, true);
  job(spec);
  std::vector<Record<InvoiceVc>> sent;
  for (auto &draft : Walk<InvoiceVc>().from(last->SerNr + 1)) {
    if (!RunRecordAction(RecordActions::approveInvoice, InvoiceVc::number, draft.id)) std::exit(1);
    Record<InvoiceVc> &invoice = sent.emplace_back(Find<InvoiceVc>(draft->SerNr));
    invoice->PrintFlag = 1;
    StoreRecord(invoice);
  }
  return sent;
}

// Contracts are invoiced on the last day of each period.
void SignContracts() {
  StoreServices();
  const struct {
    const char *customer, *item;
    int quantity, months;
    tLongDate start, end = {};
  } contracts[] = {{"1007", "CARE", 24, 1, Day(2, 1)},
                   {"1001", "DISPLAY", 2, 3, Day(4, 1)},
                   {"1006", "CARE", 15, 1, Day(5, 1), Day(9, 30)},
                   {"2001", "DISPLAY", 1, 3, Day(7, 1)}};
  for (const auto &from : contracts) {
    auto contract = NewRecord<ContractVc>();
    contract->TransDate = WorkdayBy(DateAddDays(from.start, -10));
    TakeCustomer(*Find<CustVc>(from.customer), *contract);
    contract->ExchRate = RateOf(contract->CurncyCode);
    contract->StartDate = from.start;
    contract->EndDate = from.end;
    contract->PerLength = static_cast<std::int16_t>(from.months);
    contract->InvAfter = 1;
    if (from.months > 1) contract->QtyFactor = from.months;
    InvoiceVc terms;
    TakeHeader(*contract, terms);
    ContractVc::Row row;
    TakeRow(RowOfItem(terms, from.item, from.quantity), row);
    AddRow(*contract, row);
    SumTotals(*contract);
    Enter(contract);
  }
}

// The contracts of December are not invoiced, so that users of the demo can do it.
void InvoiceContractsOf(int month) {
  RcVc spec;
  spec.sStartDate = Day(month, 1);
  spec.sEndDate = Day(month, DaysInMonth(year, month));
  if (spec.sEndDate > today) return;
  for (const auto &invoice : RunAndSend(InvoiceContracts, spec))
    Pay(invoice, Workday(invoice->PayDate), invoice->Total);
}

void ChargeInterest() {
  RcVc spec;
  spec.SelText1 = "1006";
  spec.SelDate1 = Day(1, 1);
  spec.SelDate2 = Day(11, 30);
  spec.SelDate3 = today;
  spec.Opt2 = 1;
  for (const auto &interest : RunAndSend(CreateInterestInvoices, spec))
    for (const InvoiceVc::Row &row : interest.rows())
      if (auto reminded = Find<InvoiceVc>(TextToInt(row.ArtCode)); reminded && !reminded->LastRemDate.empty()) {
        reminded->LastRemDate = today; // the job has entered the real date, but the last day of the demo is `today`
        StoreRecord(reminded);
      }
}
