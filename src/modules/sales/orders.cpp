// Orders.
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "modules/sales/tables.h"
#include "registers/OrderVc.h"

namespace {

void BeginWithoutHistory(OrderVc &order) {
  order.OrdDate = Today();
  order.OurContact = CurrentSession().documentCode;
  order.Location = CurrentSession().documentCode2;
  order.PrintFlag = order.PrintFlag2 = 0;
  order.DelivState = order.ShipFlag = order.OpenFlag = order.InvMark = order.ShipMark = 0;
  order.DownPayInv = order.DownPayDed = m4val::blank();
  TakeNumberAway(order);
}

void BeginOrder(OrderVc &order) {
  BlankAmounts(order);
  order.InclVAT = Settings<SalesAccBlock>().InclVAT;
  BeginWithoutHistory(order);
}

void CopyOrder(OrderVc &order) {
  BeginWithoutHistory(order);
  order.CustOrdNr.clear();
  order.PlanDel.clear();
  for (OrderVc::Row &row : RowsOf(order)) row.ShipQty = row.ShipOKQty = row.InvoicedQty = 0;
}

void KeepOrder(const OrderVc &stored, OrderVc &order) {
  Keep(stored, order, &OrderVc::DelivState, &OrderVc::ShipFlag, &OrderVc::OpenFlag, &OrderVc::InvMark,
       &OrderVc::ShipMark, &OrderVc::PrintFlag2);
  KeepInRows(stored, order, &OrderVc::Row::ShipQty, &OrderVc::Row::ShipOKQty, &OrderVc::Row::InvoicedQty);
}

} // namespace

std::span<const RegisterRules> OrderRules() {
  static const RegisterRules rules[] = {
      Rules<OrderVc>{.keep = KeepOrder, .defaults = BeginOrder, .resetDuplicate = CopyOrder},
  };
  return rules;
}
