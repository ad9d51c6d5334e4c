// Report 110: an order with all its deliveries and invoices. Report 167: the order rows of which more was delivered or
// invoiced than was ordered.
#include "texts/OrderHistory.h"
#include "ledger/stock/goods.h"
#include "ledger/typing/businesscalls.h"
#include "messages/Common.h"
#include "modules/sales/orders.h"
#include "reports/links.h"
#include "reports/orders/backlog.h"
#include "reports/orders/deliveries.h"
#include "reports/orders/door.h"
#include "reports/sales/invoices.h"
#include "texts/InvoiceJournal.h"
#include "texts/OrderStatus.h"
#include "texts/ReportWords.h"
#include "texts/Selections.h"

namespace words = texts::ReportWords;

namespace {

// Prints how much of each row can be delivered now. Items that are not kept in stock, such as work, can always be
// delivered.
void PrintShippable(Report &report, const Record<OrderVc> &order) {
  using namespace texts::OrderHistory;
  PrintHeadHeadings(report, {.reference = texts::OrderStatus::Planned});
  Table table(report, {col::Text(texts::InvoiceJournal::Item, 20), col::Name(texts::InvoiceJournal::Text, 90, 210),
                       col::Figure(Ordered, 250, ftDec3), col::Figure(words::Delivered, 300, ftDec3),
                       col::Figure(Remaining, 355, ftDec3), col::Figure(InStock, 400, ftDec3),
                       col::Figure(CanBeDelivered, 480, ftDec3)});
  table.headings();
  DocumentHead head = HeadOf(order);
  // The reference is replaced by the planned delivery, to agree with the heading printed above.
  head.reference = order->PlanDel;
  PrintHead(report, head);
  for (const OrderVc::Row &row : order.rows()) {
    if (row.RowKind != SalesRow::item) continue;
    // A row without a quantity has nothing to work out, so only its item and text are printed.
    // Blank is not the same as zero here.
    if (row.Quant.isBlank()) {
      table.line({{row.ArtCode, links::item}, row.Spec});
      continue;
    }
    const m4val left = row.Quant - row.ShipQty;
    // A blank stock marks an item that is not kept in stock; it must not become zero, or nothing
    // of such an item could be delivered.
    const m4val stock = IsKeptInStock(row.ArtCode)
                            ? GetItemAmounts(row.ArtCode, StockLocation(order->Location), row.Recipe).inStock
                            : m4val::blank();
    // With 10 ordered and 4 delivered, 6 are left: a stock of 5 gives 5, a stock of -2 gives 0 and
    // a blank stock gives 6. The lower limit of zero also covers rows of which more was delivered
    // than ordered.
    const m4val shippable = std::max(stock.isBlank() ? left : std::min(left, stock), m4val());
    table.line({{row.ArtCode, links::item}, row.Spec, row.Quant, row.ShipQty, left, stock, shippable});
  }
  table.total();
}

// Room is asked for before the heading is printed, so that it is not left alone at the foot of a
// page.
void PrintSection(Report &report, int heading) {
  report.line();
  report.keepTogether(10);
  report.line().label(0, heading);
}

} // namespace

void OrderHistory(const RcVc &spec) {
  const auto order = Find<OrderVc>(spec.SerFrom);
  // An unknown order number ends the run before a Report is made.
  if (!order) return FailRun(msg::UnknownCode, IntToText(spec.SerFrom));
  Report report(texts::OrderHistory::Title);
  PrintShippable(report, order);

  PrintSection(report, texts::Selections::Deliveries);
  // Making this prints the headings of the deliveries, so it has to come after the heading of the
  // section.
  WholeDeliveries deliveries(report);
  for (auto &shipment : Walk(ShipVc::By::OrderKey, order->SerNr).breakable()) deliveries.add(*shipment);

  PrintSection(report, texts::Selections::Invoices);
  PrintInvoiceHeadings(report);
  for (const std::int32_t invoice : InvoicesOfOrder(order->SerNr))
    PrintInvoiceJournalEntry(report, *Find<InvoiceVc>(invoice));
}

void OrderCheck(const RcVc &spec) {
  using namespace texts::OrderStatus;
  const auto isOfItem = [&](const OrderVc::Row &row) { return IsAsked(row.ArtCode, spec.SelCode2); };
  const auto isOfGroups = [&](const OrderVc::Row &row) { return IsOfGroups(row.ArtCode, spec.SelText3); };

  Report report(TitleOfCheck);
  Table table(report, {col::Text(Order, 0), col::Text(Item, 80), col::Figure(words::Ordered, 320, ftDec3),
                       col::Figure(words::Delivered, 400, ftDec3), col::Figure(words::Invoiced, 480, ftDec3)});
  table.headings();
  // Collected once before the walk and then used for each order, instead of being gathered again
  // every time.
  const CollectedQuantities collected = QuantitiesInSourceLists();
  for (auto &order : Walk<OrderVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    if (!IsAsked(order->CustCode, spec.SelText2)) continue;
    // The two selections are tested apart, so one row may match the item and another the groups.
    // An order without rows is skipped, because none_of is true for an empty range.
    if (std::ranges::none_of(order.rows(), isOfItem) || std::ranges::none_of(order.rows(), isOfGroups)) continue;
    // Both counts have to come before the comparison below, which reads ShipQty and InvoicedQty of
    // the rows.
    CountShipments(*order);
    CountInvoices(*order, collected);
    // With 5 ordered, 5 delivered and 6 invoiced, 6 > 5 and the row is listed. The ordered
    // quantity is taken as at least zero, so a row with -3 ordered and -3 delivered is not
    // reported.
    for (const OrderVc::Row &row : order.rows())
      if (std::max(row.ShipQty, row.InvoicedQty) > std::max(row.Quant, m4val()))
        table.line({{order->SerNr, {Link::order, order.id}},
                    {row.ArtCode, links::item},
                    row.Quant,
                    row.ShipQty,
                    row.InvoicedQty});
  }
  table.total();
}
