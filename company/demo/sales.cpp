// Quotations, orders, deliveries, invoices, and the receipts for them.
#include "demo.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/money/totals.h"
#include "ledger/records/newrows.h"
#include "registers/ActivityVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/WorkOrderVc.h"

#include <map>

namespace {

// Makes the sales documents, from quotation to receipt. TakeOrder and SellInShop let ChooseLines
// pick goods and take them out of the shared stock, then store the documents for them. Payments by
// receipt go through Pay, which only gathers rows in a map. CreditBoots may still change those
// rows, and StoreReceipts stores them, so it has to run after the last sale. Quotations and the
// work order use fixed data and leave the stock alone.
struct Line {
  const Item *item;
  int quantity;
};

// Fills in the customer's data, in fields that quotations, orders and invoices all have.
template <class T> void FillCustomer(T &document, const Customer &customer) {
  document.CustCode = customer.code;
  document.Addr0 = In(customer.name);
  document.Addr1 = In(customer.street);
  document.Addr3 = In(customer.town);
  document.Objects = DepartmentOf(customer);
  document.CustCat = customer.category;
  document.PayDeal = customer.terms;
  document.SalesKind = static_cast<std::int16_t>(customer.salesKind);
  const auto stored = Find<CustVc>(customer.code);
  document.CustContact = stored->Contact;
  document.OurContact = In("Jonas Säljare");
  // Not each of these document types has a VAT number, so the line is compiled only for those that
  // do.
  if constexpr (requires { document.VATNr; }) document.VATNr = stored->VATNr;
  document.SalesMan = "SALES";
  document.CurncyCode = customer.currency;
  document.ExchRate = RateOf(customer.currency);
}

// FillCustomer has to run first, because prices are converted with the rate it sets. The sales
// account and VAT code depend on the customer's kind of sale as well as the item.
template <class T> void FillLines(T &document, const Customer &customer, const std::vector<Line> &lines) {
  for (const auto &[item, quantity] : lines) {
    typename T::Row row;
    row.RowKind = 1;
    row.ArtCode = item->code;
    row.Spec = In(item->name);
    row.Quant = quantity;
    row.Price = DivideByRate(Money(item->price), document.ExchRate);
    row.vRebate = row.PriceUnit = m4val::blank();
    row.Sum = M4ValRound(row.Price * row.Quant, 2);
    row.RowCost = Money(item->cost);
    // The sum is converted back, because the cost is in the company's own currency. There, two
    // pieces at 500 that cost 300 each leave 1000 - 600 = 400.
    row.Margin = MultiplyByRate(row.Sum, document.ExchRate) - row.RowCost * row.Quant;
    // Kind 0 takes the item's VAT code, or 1 if it has none; kind 1 gives E and any other kind X.
    row.VATCode = customer.salesKind == 0 ? *item->vat ? item->vat : "1" : customer.salesKind == 1 ? "E" : "X";
    row.SalesAcc = GetItemSalesAccount(item->code, customer.salesKind);
    AddRow(document, row);
  }
  // Totals are added up from the rows, so this comes after the last one.
  SumTotals(document);
}

// Stores the document and marks it as printed, as if it had been sent.
template <class T> void EnterAndPrint(Record<T> &document) {
  Enter(document);
  // The record is inserted first and stored again with the flag, so it goes through the database
  // once as new and once as printed.
  document->PrintFlag = 1;
  StoreRecord(document);
}

// Builds the invoice but does not store it, so that callers can still change rows and links.
Record<InvoiceVc> NewInvoice(const Customer &customer, const tLongDate &day, std::string_view terms,
                             const std::vector<Line> &lines) {
  auto invoice = NewRecord<InvoiceVc>();
  invoice->InvDate = invoice->TransDate = day;
  FillCustomer(*invoice, customer);
  // Replaces the customer's own terms that FillCustomer has just set, and must come before
  // ApplyPaymentTerms. A shop sale or credit note depends on it.
  invoice->PayDeal = terms;
  ApplyPaymentTerms(*invoice);
  invoice->OKFlag = 1;
  FillLines(*invoice, customer, lines);
  // Marks the rows as belonging to no order; TakeOrder puts in the real positions afterwards.
  for (InvoiceVc::Row &row : RowsOf(*invoice)) row.OrdRow = -1;
  return invoice;
}

// Payments of customers. There is one receipt for each day and currency.
std::map<std::pair<tLongDate, std::string>, std::vector<ReceiptVc::Row>> payments;

// Enters the customer's payment. Most pay in time, some a little late, and the shop 1006 forgets half of its invoices.
void GetPaid(const Record<InvoiceVc> &invoice) {
  // The roll is made for customer 1006 alone, so the others do not use up a number here.
  const bool forgets = invoice->CustCode == "1006" && Roll(1, 2) == 1;
  if (forgets) return;
  // Half of the invoices with a cash discount are paid after a week. A total of 1000 becomes two
  // rows on one day, 980 paid and 20 as discount of kind 5, which together settle it.
  if (!invoice->CashDiscPrc.isBlank() && Roll(1, 2) == 1) {
    const tLongDate day = Workday(DateAddDays(invoice->InvDate, 7));
    const m4val discount = M4ValRound(invoice->Total * m4val("0.02"), 2);
    Pay(invoice, day, invoice->Total - discount);
    Pay(invoice, day, discount, 5);
  } else {
    Pay(invoice, After(invoice->PayDate, -2, 9), invoice->Total);
  }
}

// Each round tries one item and may add nothing, so the list can come back empty and callers have
// to check. The goods leave the stock here, before any document exists.
std::vector<Line> ChooseLines(const Customer &customer) {
  std::vector<Line> lines;
  const bool shop = std::string_view(customer.category) != "PRIV";
  for (int i = shop ? Roll(2, 6) : Roll(1, 2); i > 0; i--) {
    // Roll includes its upper end, so size - 3 leaves out the last two items of the table.
    const Item &item = items[Roll(0, std::size(items) - 3)];
    // A shop asking for an item with perOrder 12 wants 4 to 12 pieces, but gets 3 if that is what
    // the stock holds.
    const int quantity = std::min(shop ? Roll(item.perOrder / 3, item.perOrder) : Roll(1, 2), InStock(item.code));
    // An item that is already on the list is skipped, so a document has at most one row for it.
    if (quantity <= 0 || std::ranges::count(lines, &item, &Line::item)) continue;
    InStock(item.code) -= quantity;
    lines.push_back({&item, quantity});
  }
  return lines;
}

// All orders are delivered and invoiced after three days, so the invoices' numbers are in the order of their dates.
tLongDate DeliveryDay(const tLongDate &day) { return Workday(DateAddDays(day, 3)); }

} // namespace

// Only collects a row under its day and currency; a payment after today is dropped and the invoice
// stays unpaid. The invoice must already have its number, which links the row to it.
void Pay(const Record<InvoiceVc> &invoice, const tLongDate &day, const m4val &sum, int kind) {
  if (day > today) return;
  ReceiptVc::Row row;
  row.RowKind = static_cast<std::int16_t>(kind);
  row.InvNr = invoice->SerNr;
  row.PaidDate = day;
  row.CustCode = invoice->CustCode;
  row.RecVal = sum;
  row.DaysLate = -1;
  row.Spec = invoice->Addr0;
  payments[{day, invoice->CurncyCode.str()}].push_back(row);
}

// Stores an order, which is delivered after three days and invoiced on the same day. If that is after the last day of
// the demo, the order stays open.
void TakeOrder(const Customer &customer, const tLongDate &day) {
  const std::vector<Line> lines = ChooseLines(customer);
  // With no goods to be had, no order is made and no number is used.
  if (lines.empty()) return;
  Record<OrderVc> order;
  order->SerNr = Number<OrderVc>(1001);
  order->OrdDate = day;
  FillCustomer(*order, customer);
  FillLines(*order, customer, lines);
  const tLongDate delivery = DeliveryDay(day);
  order->PlanDel = DateToText(delivery);
  Enter(order);
  if (delivery > today) return;

  Record<ShipVc> shipment;
  shipment->SerNr = Number<ShipVc>(1001);
  shipment->OrderNr = order->SerNr;
  shipment->ShipDate = delivery;
  shipment->CustCode = order->CustCode;
  shipment->Addr0 = order->Addr0;
  shipment->Addr1 = order->Addr1;
  shipment->Addr3 = order->Addr3;
  shipment->OKFlag = 1;
  shipment->WaybillNr = -1;
  std::int32_t place = 0;
  for (const OrderVc::Row &from : order.rows()) {
    ShipVc::Row row;
    InitRegisterRow(row);
    // Counts from 0 in the order of the order's rows, which ties each delivered row to the ordered
    // one.
    row.OrdRow = place++;
    row.ItemCode = from.ArtCode;
    row.Spec = from.Spec;
    row.ToShipQty = row.Qty = from.Quant;
    row.UnitCost = from.RowCost;
    AddRow(*shipment, row);
  }
  EnterAndPrint(shipment);

  // Built from the same lines as the order, so the rows of both match one to one and can be
  // numbered by position below.
  Record<InvoiceVc> invoice = NewInvoice(customer, delivery, customer.terms, lines);
  invoice->OrderNr = order->SerNr;
  invoice->UpdStock = 0; // the delivery has already reduced the stock
  place = 0;
  for (InvoiceVc::Row &row : RowsOf(*invoice)) row.OrdRow = place++;
  EnterAndPrint(invoice);
  GetPaid(invoice);
}

// The sale has neither order nor shipment. One roll in four makes it cash, the rest are card
// sales.
void SellInShop(const tLongDate &day) {
  const Customer &customer = Named(customers, "9000");
  const std::vector<Line> lines = ChooseLines(customer);
  if (lines.empty() || DeliveryDay(day) > today) return;
  Record<InvoiceVc> invoice =
      NewInvoice(customer, DeliveryDay(day), Roll(1, 4) == 1 ? "C" : "K", lines); // cash or card
  EnterAndPrint(invoice);
  // A card sale reaches the bank two days later: the total moves from 1580 to 1930. Cash needs no
  // such posting.
  if (invoice->PayDeal == "K")
    Post(Workday(DateAddDays(invoice->InvDate, 2)), "Card sale paid out",
         {{"1930", invoice->Total}, {"1580", -invoice->Total}});
}

// A shop returns two pairs of boots from its last invoice. The credit note reduces what it has to pay for that invoice.
void CreditBoots(const tLongDate &day) {
  const Item &boots = items[0];
  Record<InvoiceVc> credited;
  // The walk goes by date and each match replaces the one before, so the latest is left. At least
  // one TRADE invoice with boots must exist up to that day, as its customer is looked up next.
  for (auto &invoice : Walk(InvoiceVc::By::TransDate).to(day))
    if (invoice->CustCat == "TRADE" && std::ranges::count(invoice.rows(), boots.code, &InvoiceVc::Row::ArtCode))
      credited = invoice;
  Record<InvoiceVc> credit = NewInvoice(Named(customers, credited->CustCode), day, "CR", {{&boots, 2}});
  // In this kind of row OrdRow holds the number of the credited invoice. It is inserted after
  // NewInvoice, which sets OrdRow to -1 in the rows it makes.
  const InvoiceVc::Row reference = {.RowKind = SalesRow::credited, .OrdRow = credited->SerNr};
  MatRowInsert(InvoiceVc::number, credit.buffer(), 0, &reference);
  credit->Comment = "Soles came off";
  EnterAndPrint(credit);
  // Lowers payments that are still to come: 5000 less a credit of 1400 becomes 3600. Discount
  // rows, and payments made up to that day, keep their sums.
  for (auto &[when, rows] : payments)
    for (ReceiptVc::Row &row : rows)
      if (row.InvNr == credited->SerNr && row.RowKind == 1 && row.PaidDate > day) row.RecVal -= credit->Total;
}

void StoreReceipts() {
  // The map is sorted by day and then currency, so receipt numbers rise with the dates.
  for (const auto &[from, rows] : payments) {
    const auto &[day, currency] = from;
    Record<ReceiptVc> receipt;
    receipt->SerNr = Number<ReceiptVc>();
    receipt->TransDate = receipt->RecDate = day;
    receipt->PayMode = "B";
    receipt->Comment = "Bankgiro";
    receipt->OKFlag = 1;
    receipt->CurncyCode = currency;
    receipt->ExchRate = RateOf(currency);
    receipt->BankFee = receipt->Spare = m4val::blank();
    for (const ReceiptVc::Row &row : rows) AddRow(*receipt, row);
    // Adds up the rows, so it has to follow the loop.
    SumRows(*receipt);
    Enter(receipt);
  }
}

void StoreWorkOrder() {
  const Customer &customer = Named(customers, "1003");
  // Blank rather than 0, so the second row shows no figure at all instead of a zero.
  const m4val notYet = m4val::blank();
  auto order = NewRecord<WorkOrderVc>();
  order->SerNr = Number<WorkOrderVc>(1001), order->OrderNr = -1;
  order->TransDate = Day(12, 7);
  order->CustCode = customer.code, order->CustName = Find<CustVc>(customer.code)->Name;
  order->Subject = "Going over the tents for hire";
  order->Form = "WORK_ORDER";
  AddRow(*order, {1, "Dry and inspect twelve tents", 6, 5, Day(12, 8), Day(12, 9)});
  AddRow(*order, {2, "Mend seams and change zips", 8, notYet, Day(12, 14), Day(12, 16)});
  Enter(order);
}

// The goods are given by their position in items, so changing the order of that table changes what
// is offered. The customers must already be stored, since FillCustomer looks them up.
void StoreQuotations() {
  const struct {
    const char *customer;
    tLongDate day;
    std::vector<Line> lines;
  } quotations[] = {{"1003", Day(11, 23), {{&items[6], 6}, {&items[5], 12}}},
                    {"2002", Day(12, 3), {{&items[8], 10}}},
                    {"1007", Day(12, 14), {{&items[0], 14}, {&items[13], 14}}}};
  for (const auto &from : quotations) {
    const Customer &customer = Named(customers, from.customer);
    Record<QTVc> quotation;
    quotation->SerNr = Number<QTVc>(1001);
    quotation->TransDate = from.day;
    // An offer of 23 November is valid for 45 days, until 7 January.
    quotation->ValidDate = DateAddDays(from.day, 45);
    FillCustomer(*quotation, customer);
    FillLines(*quotation, customer, from.lines);
    StoreRecord(quotation);
    // Each quotation gets a call to follow it up, stored after it because the comment quotes its
    // number.
    Record<ActivityVc> call;
    call->CustCode = customer.code;
    call->CustName = quotation->Addr0;
    call->TransDate = After(from.day, 10, 20);
    call->StartTime = "10:00";
    call->EMCode = "SALES";
    call->ActType = "OFFER";
    call->Comment = "Ask about quotation " + std::to_string(quotation->SerNr);
    StoreRecord(call);
  }
}
