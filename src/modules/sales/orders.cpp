// Orders.
#include "blocks/AutoActionBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/actions.h"
#include "ledger/kept.h"
#include "ledger/newrecords.h"
#include "ledger/periods.h"
#include "messages.h"
#include "modules/sales/tables.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"
#include "values/OrderPrinting.h"

#include <algorithm>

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

void PrintNewOrder(OrderVc &order, Recid id) {
  const auto &print = Settings<AutoActionBlock>();
  if (print.PrintOrder2 != OrderPrinting::never) RunRecordAction(RecordActions::printOrder2, OrderVc::number, id);
  if (print.PrintOrder != OrderPrinting::never && !order.PrintFlag)
    RunRecordAction(RecordActions::printOrder, OrderVc::number, id);
}
void PrintChangedOrder(OrderVc &, const OrderVc &, Recid id) {
  const auto &print = Settings<AutoActionBlock>();
  if (print.PrintOrder2 == OrderPrinting::everyChange) RunRecordAction(RecordActions::printOrder2, OrderVc::number, id);
  if (print.PrintOrder == OrderPrinting::everyChange) RunRecordAction(RecordActions::printOrder, OrderVc::number, id);
}

// Deliveries need their order. Once they are gone, a finished order may go after the day up to which the company deletes.
bool MayDeleteOrder(const OrderVc &order, bool show) {
  const auto refuse = [show](int message) {
    if (show) ShowLangMessage(message);
    return false;
  };
  if (Exists(ShipVc::By::OrderKey, order.SerNr)) return refuse(msg::RecordNeeded);
  if (std::ranges::none_of(RowsOf(order), [](const OrderVc::Row &row) { return M4ValSign(row.ShipQty) > 0; }))
    return true;
  if (!MayDeleteByDate(order.OrdDate)) return refuse(msg::OrderInUse);
  const bool isFinished = order.DelivState != 0 && order.ShipFlag;
  return isFinished || refuse(msg::RecordNeeded);
}

} // namespace

std::span<const RegisterRules> OrderRules() {
  static const RegisterRules rules[] = {
      Rules<OrderVc>{
          .keep = KeepOrder,
          .actionsAfterInsert = PrintNewOrder,
          .actionsAfterUpdate = PrintChangedOrder,
          .mayDelete = MayDeleteOrder,
          .defaults = BeginOrder,
          .resetDuplicate = CopyOrder,
      },
  };
  return rules;
}
