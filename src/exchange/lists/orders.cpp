// Exports orders and purchase orders: either a list with a line for each of their rows, or complete records.
#include "exchange/lists/dispatch.h"
#include "exchange/lists/door.h"
#include "exchange/text/fieldlines.h"
#include "exchange/text/fields.h"
#include "exchange/text/form.h"
#include "ledger/books/objects.h"
#include "modules/sales/deliveryaddresses.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "reports/walks.h"

namespace {

// ---- orders -----------------------------------------------------------------------------------------------------------

enum Contents { orderRows, addresses, itemTexts };

struct AskedStates {
  explicit AskedStates(const RcVc &spec)
      : finished(spec.Opt1), toDeliver(spec.Opt3), deliveredRows(spec.Opt5), rowsToDeliver(spec.Opt6) {}
  bool any() const { return finished || toDeliver || deliveredRows || rowsToDeliver; }
  bool finished, toDeliver, deliveredRows, rowsToDeliver;
};

m4val LeftOf(const OrderVc::Row &row) { return row.Quant - row.ShipQty; }
bool IsToDeliver(const OrderVc::Row &row) { return LeftOf(row) > 0; }
bool IsDelivered(const OrderVc::Row &row) { return !row.ShipQty.isZero(); }

// Whether the order is in one of the states that the user has ticked. If none is ticked, all orders are written.
bool IsInState(const OrderVc &order, const AskedStates &asked) {
  return !asked.any() || (asked.finished && !order.OpenFlag) || (asked.toDeliver && !order.ShipFlag) ||
         (asked.deliveredRows && std::ranges::any_of(RowsOf(order), IsDelivered)) ||
         (asked.rowsToDeliver && std::ranges::any_of(RowsOf(order), IsToDeliver));
}

// Whether this row of the order is written.
bool IsInState(const OrderVc &order, const OrderVc::Row &row, const AskedStates &asked) {
  // `toDeliver` asks for undelivered orders, with all their rows. But if the user has also ticked `rowsToDeliver`, only
  // rows with something left to deliver are written.
  const bool hasAllRows =
      (asked.finished && !order.OpenFlag) || (asked.toDeliver && !asked.rowsToDeliver && !order.ShipFlag);
  return !asked.any() || hasAllRows || (asked.deliveredRows && IsDelivered(row)) ||
         (asked.rowsToDeliver && IsToDeliver(row));
}

void WriteOrderRow(const OrderVc &order, const OrderVc::Row &row, const ItemVc &item) {
  const str255 price = FieldToFile({.type = ftDec1}, &row.Price); // one decimal, or more if the price has more
  WriteLine({order.SerNr,     order.OrdDate,    order.PlanDel,  order.CustCode, order.Addr0,
             order.CustOrdNr, order.OurContact, order.SalesMan, row.ArtCode,    item.Unit,
             row.Quant,       LeftOf(row),      row.Spec,       row.ShipQty,    row.InvoicedQty,
             price,           order.CurncyCode, row.Sum,        row.VATCode,    item.InvCode});
}

void WriteWithAddress(const OrderVc &order, const OrderVc::Row &row, std::string_view dispatchText) {
  if (HasDeliveryAddress(order))
    WriteFields({order.DelAddr0, order.DelAddr1, order.DelAddr2, order.DelAddr3});
  else
    WriteFields({order.Addr0, order.Addr1, order.Addr2, order.Addr3});
  WriteLine({order.CustContact, order.CustOrdNr, order.SerNr, order.OrdDate, order.CustCode, order.Addr0,
             order.SalesMan, row.ArtCode, row.Spec, dispatchText});
}

void WriteOrder(const OrderVc &order, const RcVc &spec) {
  const AskedStates asked(spec);
  if (!IsInState(order, asked)) return;
  for (const OrderVc::Row &row : RowsOf(order)) {
    if (!IsAsked(row.ArtCode, spec.SelText3)) continue;
    const auto item = Find<ItemVc>(row.ArtCode);
    const bool hasUnit = spec.SelText5.empty() || PStrCompare(item->Unit, spec.SelText5) == 0;
    if (spec.RepVariant == addresses) {
      if (const auto text = DispatchText(*item)) WriteWithAddress(order, row, *text);
    } else if (spec.RepVariant == itemTexts && hasUnit) {
      RepFileField(row.ArtCode.str() + ":" + row.Spec.str());
      RepLineFeedOne();
    } else if (hasUnit && IsInState(order, row, asked)) {
      WriteOrderRow(order, row, *item);
    }
  }
  if (spec.RepVariant == itemTexts) RepLineFeedOne();
}

// ---- purchase orders --------------------------------------------------------------------------------------------------

// Whether the purchase order is in a state that the user has ticked. If he has typed order numbers, such as 1000:1199,
// the state does not matter.
bool IsStateAsked(const POVc &order, const RcVc &spec) {
  const bool notReceived = spec.Opt3, partlyReceived = spec.Opt4, all = spec.Opt5;
  if (all || ParseIntRange(spec.SelText1).to != -1) return true;
  const auto hasReceipts = [](const POVc::Row &row) { return !row.InReceiptsQty.isZero(); };
  return !order.ReceivedFlag && (notReceived || (partlyReceived && std::ranges::any_of(RowsOf(order), hasReceipts)));
}

void WritePurchaseOrder(const POVc &order, const RcVc &spec) {
  for (const POVc::Row &row : RowsOf(order)) {
    if (!IsInRange(row.ItemCode, spec.SelCode2)) continue;
    if (!spec.SelText3.empty())
      if (const auto item = Find<ItemVc>(row.ItemCode); !item || !IsInRange(item->Group, spec.SelText3)) continue;
    WriteLine({order.SerNr,
               order.TransDate,
               order.PlanDel,
               order.VECode,
               order.VEName,
               row.ItemCode,
               row.VEItemCode,
               row.Comment,
               row.Qty,
               row.Qty - row.ReceivedQty,
               row.Price,
               row.Sum,
               {row.DiscPrc, ftDec1},
               order.CurncyCode});
  }
}

// ---- both -------------------------------------------------------------------------------------------------------------

// Calls `take` for the orders with the chosen numbers, sorted by `key`, such as the supplier.
template <class T, class... Fields> void ForNumbersBy(const Key<T, Fields...> &key, const RcVc &spec, auto &&take) {
  const IntRange numbers = ParseIntRange(spec.SelText1);
  for (auto &order : Walk(key).breakable())
    if (IsInRange(order->SerNr, numbers)) take(order);
}
template <class T> void ForNumbers(const RcVc &spec, auto &&take) {
  for (auto &order : Walk<T>().within(ParseIntRange(spec.SelText1)).breakable()) take(order);
}

// Writes complete orders in the format that the text import reads, but without the heading that names the kind of
// record.
template <class T> void WriteWhole(const RcVc &spec) {
  const TextForm form(T::number);
  bool any = false;
  ForNumbers<T>(spec, [&](Record<T> &order) {
    if (std::exchange(any, true)) RepLineFeedOne();
    form.write(order.buffer());
    RepStatusText(IntToText(order->SerNr), 1);
  });
  if (!any) return;
  RepLineFeedOne();
  RepLineFeedOne();
}

} // namespace

void ExportOrders(const RcVc &spec) {
  const bool byClass = spec.Opt7 == 1;
  const auto write = [&](Record<OrderVc> &order) {
    if (!IsInRange(order->CustCode, spec.SelText2) || !MatchObjectList(spec.SelText4, order->Objects)) return;
    WriteOrder(*order, spec);
    ShowExported(order->SerNr);
  };
  byClass ? ForNumbersBy(OrderVc::By::OrdSelCode, spec, write) : ForNumbers<OrderVc>(spec, write);
}

void ExportPurchaseOrderRows(const RcVc &spec) {
  const bool bySupplier = spec.Opt11 == 1;
  const auto write = [&](Record<POVc> &order) {
    if (!IsStateAsked(*order, spec) || !IsInRange(order->VECode, spec.SelText2)) return;
    if (!PlannedDeliveryInRange(order->PlanDel, spec.SelText7)) return;
    WritePurchaseOrder(*order, spec);
    ShowExported(order->SerNr);
  };
  bySupplier ? ForNumbersBy(POVc::By::VECode, spec, write) : ForNumbers<POVc>(spec, write);
  RepLineFeedOne();
}

void ExportOrdersAndPurchaseOrders(const RcVc &spec) {
  const FileFormats formats;
  if (spec.Opt1) WriteWhole<OrderVc>(spec);
  if (spec.Opt2) WriteWhole<POVc>(spec);
}
