// Reports 54, 64, 118 and 81: open orders and purchase orders. This file selects the orders of each report and works
// out what is open of them; backlog.cpp prints them.
#include "ledger/money/amounts.h"
#include "ledger/money/vat.h"
#include "ledger/stock/quantities.h"
#include "modules/sales/orders.h"
#include "reports/orders/backlog.h"
#include "reports/orders/door.h"
#include "reports/walks.h"
#include "texts/OrderStatus.h"
#include "texts/OrdersToDeliver.h"
#include "texts/OrdersToInvoice.h"
#include "texts/PurchaseOrderStatus.h"
#include "texts/ReportWords.h"
#include "values/ItemKind.h"

namespace words = texts::OrderStatus;

namespace {

// ---- orders -----------------------------------------------------------------------------------------------------------

OpenOrder OpenOf(const Record<OrderVc> &order, m4val (*openOf)(const OrderVc::Row &)) {
  // `openOf` decides what counts as open in a row: LeftOfOrder for reports 54 and 64,
  // LeftToInvoice for report 118. Rows that are not items are left out, so an order without item
  // rows gives an OpenOrder with no rows.
  OpenOrder open = {HeadOf(order), order->PlanDel, order->Objects, order->CurncyCode};
  for (const OrderVc::Row &row : order.rows()) {
    if (row.RowKind != SalesRow::item) continue;
    const m4val quantity = openOf(row);
    const auto net = [&](const m4val &amount) { return AmountLessVat(row.VATCode, amount, order->InclVAT); };
    // The value stays in the currency of the order, but the margin is worked out after the
    // exchange rate has been applied, because the cost is subtracted from it. If the rate turns a
    // value of 100 without VAT into 150 and the cost is 90, the margin is 60 while the value
    // remains 100.
    const m4val value = SumToInvoice(row, quantity);
    open.rows.push_back({.item = row.ArtCode,
                         .text = row.Spec,
                         .ordered = row.Quant,
                         .delivered = row.ShipQty,
                         .invoiced = row.InvoicedQty,
                         .toInvoice = DueToInvoice(row) - row.InvoicedQty,
                         .open = quantity,
                         .price = net(row.Price),
                         .discount = row.vRebate,
                         .value = net(value),
                         .margin = net(MultiplyByRate(value, order->ExchRate)) - CostOf(quantity, row)});
  }
  return open;
}

// The start that the three reports on sales orders share. Each sets the further fields it needs
// before it makes its Backlog from the layout.
Backlog::Layout OrderLayout(int title) {
  return {title, words::Customer, texts::ReportWords::Delivered, words::ToInvoice};
}

// Whether the stock is large enough for this order. What other orders need of the same items is ignored.
bool IsCoveredByStock(const OrderVc &order) {
  // What is left to deliver is first summed by item, since an item may stand in several rows. With
  // 5 in stock, rows with 3 and 4 left would each pass alone, but together they need 7 and the
  // order is not covered.
  std::map<std::string, m4val> wanted;
  for (const OrderVc::Row &row : RowsOf(order))
    if (row.RowKind == SalesRow::item && row.Quant > row.ShipQty) wanted[row.ArtCode.str()] += row.Quant - row.ShipQty;
  // If nothing is left to deliver, `wanted` is empty and the order counts as covered. Items of
  // another kind than stocked pass without a look at the stock.
  return std::ranges::all_of(wanted, [&](const auto &some) {
    const auto &[item, quantity] = some;
    return Find<ItemVc>(item)->ItemType != ItemKind::stocked ||
           quantity <= GetStockLevel(item, StockLocation(order.Location)).InStock;
  });
}

// ---- purchase orders ----------------------------------------------------------------------------------------------------

// The quantities of a purchase order are in single units, its prices are for packs of `UnitFactor` units.
OpenOrder OpenOf(const Record<POVc> &order, m4val POVc::Row::*received) {
  // `received` names the field that counts as received, so the same function serves both readings
  // of a goods receipt in PurchaseOrderStatus().
  OpenOrder open = {HeadOf(order), order->PlanDel, {}, order->CurncyCode};
  for (const POVc::Row &row : order.rows()) {
    if (row.RowKind != SalesRow::item) continue;
    const m4val quantity = std::max(row.Qty - row.*received, m4val()); // more may have been received than was ordered
    // The price is for a pack, so the product is divided by the units in a pack: without a
    // discount and with a price unit of one, 24 units at 60 for a pack of 12 give 1440 / 12 = 120.
    // A UnitFactor of zero would mean dividing by zero, so the value is then taken as it is.
    const m4val value = M4ValMulDivDisc2(quantity, row.Price, row.PriceUnit, row.DiscPrc);
    open.rows.push_back({.item = row.ItemCode,
                         .text = row.Comment,
                         .ordered = row.Qty,
                         .delivered = row.*received,
                         .open = quantity,
                         .price = row.Price,
                         .discount = row.DiscPrc,
                         .value = row.UnitFactor.isZero() ? value : M4ValRound(value / row.UnitFactor, 2)});
  }
  return open;
}

// Opt3 admits an order whatever has been received of it, Opt4 only one with a row whose
// InReceiptsQty is not zero; with neither set, nothing is listed. One row with the item asked for
// is enough to list the whole order. The test for an empty SelCode2 lets orders without rows
// through, which a search among the rows would reject.
bool IsListed(const POVc &order, const RcVc &spec) {
  const bool notReceived = spec.Opt3, partlyReceived = spec.Opt4;
  const auto has = [&](auto test) { return std::ranges::any_of(RowsOf(order), test); };
  return (notReceived || (partlyReceived && has([](auto &row) { return !row.InReceiptsQty.isZero(); }))) &&
         IsAsked(order.VECode, spec.SelText2) && IsAsked(StockLocation(order.Location), spec.SelRange2) &&
         PlannedDeliveryInRange(order.PlanDel, spec.SelText7) &&
         (spec.SelCode2.empty() || has([&](auto &row) { return IsAsked(row.ItemCode, spec.SelCode2); }));
}

} // namespace

void OrderStatus(const RcVc &spec) {
  constexpr int byComponent = 3;
  // The layout by component has its own function, so the call is handed on before a Backlog is
  // made here.
  if (spec.RepVariant == byComponent) return OrderStatusByComponent(spec);
  Backlog::Layout layout = OrderLayout(spec.Opt11 ? words::TitleWithQuantities : words::Title);
  layout.objects = layout.onlyOpenInList = true;
  layout.onlyOpenInBlocks = spec.SelMode;
  Backlog backlog(spec, layout);
  ForOpenOrders(spec, [&](Record<OrderVc> &order) {
    if (HasAskedStatus(*order, spec)) backlog.add(OpenOf(order, LeftOfOrder));
  });
  backlog.total();
}

void OrdersToDeliver(const RcVc &spec) {
  using namespace texts::OrdersToDeliver;
  // Any other value of SelMode means not covered, as in the page head of report 64. With SelMode
  // 2, an order that the stock does not cover gives false == false and is listed. With SelMode 0
  // the stock is not looked up at all.
  enum { all, covered };
  Backlog backlog(spec, OrderLayout(spec.Opt11 ? TitleWithQuantities : Title));
  ForOpenOrders(spec, [&](Record<OrderVc> &order) {
    if (!order->ShipFlag && (spec.SelMode == all || IsCoveredByStock(*order) == (spec.SelMode == covered)))
      backlog.add(OpenOf(order, LeftOfOrder));
  });
  backlog.total();
}

void OrdersToInvoice(const RcVc &spec) {
  Backlog::Layout layout = OrderLayout(texts::OrdersToInvoice::Title);
  layout.margin = true;
  Backlog backlog(spec, layout);
  ForOpenOrders(spec, [&](Record<OrderVc> &order) {
    // Open here means left to invoice, not left to deliver, so OpenOf() gets LeftToInvoice and the
    // values and margins follow from that quantity.
    if (order->DelivState == DelivState::toInvoice) backlog.add(OpenOf(order, LeftToInvoice));
  });
  backlog.total();
}

// The detailed layout counts only approved goods receipts as received (`ReceivedQty`), the other layouts also drafts
// (`InReceiptsQty`).
void PurchaseOrderStatus(const RcVc &spec) {
  using namespace texts::PurchaseOrderStatus;
  constexpr std::int16_t open = 1;
  const auto received = spec.RepVariant == 1 ? &POVc::Row::ReceivedQty : &POVc::Row::InReceiptsQty;
  Backlog backlog(spec, {.title = Title,
                         .partner = Supplier,
                         .delivered = Received,
                         .open = Outstanding,
                         .invoiced = false,
                         .onlyOpenInBlocks = spec.SelMode != 0});
  // The walk takes only orders whose OSFlag is 1 and whose numbers are in the range asked for,
  // which is why IsListed() tests neither.
  for (auto &order : Walk(POVc::By::OSFlag, open).within(ParseIntRange(spec.SelText1)).breakable())
    if (IsListed(*order, spec)) backlog.add(OpenOf(order, received));
  backlog.total();
}
