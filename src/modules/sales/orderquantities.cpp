// Works out how much of an order was delivered and invoiced, by reading its deliveries and invoices. Also has the job
// "Recalculate order quantities", which corrects the orders.
#include "core/userbreak.h"
#include "database/records/records.h"
#include "ledger/money/totals.h"
#include "ledger/records/periods.h"
#include "ledger/stock/quantities.h"
#include "modules/sales/invoices.h"
#include "modules/sales/jobs.h"
#include "modules/sales/orders.h"

namespace {

using Row = OrderVc::Row;

// A sum of 0 is stored as blank, as in rows of which nothing was delivered or invoiced.
void Add(OrderVc &order, std::int32_t place, m4val Row::*which, const m4val &more) {
  if (place < 0 || place >= std::ssize(RowsOf(order))) return;
  m4val &quantity = RowsOf(order)[place].*which;
  quantity += more;
  if (quantity.isZero()) quantity = m4val::blank();
}

bool HasComeAsFar(const OrderVc &a, const OrderVc &b) {
  const auto status = [](const OrderVc &order) {
    return std::tie(order.DelivState, order.ShipFlag, order.OpenFlag, order.InvMark, order.ShipMark);
  };
  const auto quantities = [](const Row &row) { return std::tie(row.ShipQty, row.ShipOKQty, row.InvoicedQty); };
  return status(a) == status(b) && std::ranges::equal(RowsOf(a), RowsOf(b), {}, quantities, quantities);
}

// Stores the order and the quantities that are reserved for it in one database transaction.
void StoreCorrected(Record<OrderVc> &order, const OrderVc &stored) {
  const DbUpdate together;
  QuantityChanges changes;
  changes.takeBack(stored);
  changes.post(*order);
  changes.store();
  StoreRecord(order);
}

} // namespace

m4val OrderOpenValue(const OrderVc &order) {
  Record<OrderVc> open(order);
  for (Row &row : open.rows()) row.Sum = SumToInvoice(row, row.Quant - row.InvoicedQty);
  SumTotals(*open);
  return open->Total;
}

std::set<std::int32_t> InvoicesOfOrder(std::int32_t order) {
  std::set<std::int32_t> invoices;
  for (auto &invoice : Walk(InvoiceVc::By::OrderNr, order)) invoices.insert(invoice->SerNr);
  const auto isOfOrder = [=](const InvSourceVc::Row &row) {
    return row.SourceReg == OrderVc::number && row.SourceNr == order;
  };
  for (auto &sources : Walk<InvSourceVc>(std::int16_t{InvoiceVc::number}).breakable())
    if (std::ranges::any_of(sources.rows(), isOfOrder) && Exists<InvoiceVc>(sources->DocNr))
      invoices.insert(sources->DocNr);
  return invoices;
}

CollectedQuantities QuantitiesInSourceLists() {
  CollectedQuantities collected;
  for (auto &sources : Walk<InvSourceVc>(std::int16_t{InvoiceVc::number}).breakable()) {
    const auto invoice = Find<InvoiceVc>(sources->DocNr);
    for (const InvSourceVc::Row &row : sources.rows())
      if (invoice && row.SourceReg == OrderVc::number)
        collected[row.SourceNr][row.SourceRow] += Signed(row.Quant, *invoice);
  }
  return collected;
}

void CountShipments(OrderVc &order) {
  for (Row &row : RowsOf(order)) row.ShipQty = row.ShipOKQty = m4val::blank();
  for (auto &shipment : Walk(ShipVc::By::OrderKey, order.SerNr))
    for (const ShipVc::Row &row : shipment.rows()) {
      Add(order, row.OrdRow, &Row::ShipQty, row.Qty);
      if (shipment->OKFlag) Add(order, row.OrdRow, &Row::ShipOKQty, row.Qty);
    }
}

void CountInvoices(OrderVc &order, const CollectedQuantities &collected) {
  for (Row &row : RowsOf(order)) row.InvoicedQty = m4val::blank();
  for (auto &invoice : Walk(InvoiceVc::By::OrderNr, order.SerNr))
    for (const InvoiceVc::Row &row : invoice.rows())
      if (row.RowKind == SalesRow::item) Add(order, row.OrdRow, &Row::InvoicedQty, Signed(row.Quant, *invoice));
  if (const auto found = collected.find(order.SerNr); found != collected.end())
    for (const auto &[place, quantity] : found->second) Add(order, place, &Row::InvoicedQty, quantity);
}

// The job "Recalculate order quantities". The deliveries and invoices of an old order may have been deleted. Then its
// quantities are not changed: otherwise the order would be delivered and invoiced again.
void RecalcOrderQuantities(const RcVc &spec) {
  const bool fromShipments = spec.Opt1, fromInvoices = spec.Opt2;
  const auto collected = fromInvoices ? QuantitiesInSourceLists() : CollectedQuantities();
  if (userBreak) return;
  for (auto &stored : Walk<OrderVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    Record<OrderVc> order = stored;
    const bool isOld = MayDeleteByDate(order->OrdDate);
    if (fromShipments && (!isOld || Exists(ShipVc::By::OrderKey, order->SerNr))) CountShipments(*order);
    if (fromInvoices && !isOld) CountInvoices(*order, collected);
    UpdateOrderStatus(*order);
    if (!HasComeAsFar(*order, *stored)) StoreCorrected(order, *stored);
  }
}
