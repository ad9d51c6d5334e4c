// Orders.
#include "modules/sales/orders.h"
#include "blocks/AutoActionBlock.h"
#include "blocks/CreditLimitBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/session.h"
#include "ledger/books/objects.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/actions.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/stock/toinvoice.h"
#include "ledger/typing/planneddelivery.h"
#include "messages/Projects.h"
#include "messages/Sales.h"
#include "messages/Stock.h"
#include "modules/sales/credit.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/door.h"
#include "modules/sales/downpayments.h"
#include "modules/sales/otherprograms.h"
#include "modules/sales/saleschecks.h"
#include "modules/stock/goodscheck.h"
#include "registers/ObjIndexVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/ShipVc.h"
#include "values/OrderPrinting.h"

namespace {

using Row = OrderVc::Row;

void BeginWithoutHistory(OrderVc &order) {
  order.OrdDate = Today();
  order.OurContact = CurrentSession().documentCode;
  TakeUsersLocation(order);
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
  TakeRate(order);
  for (OrderVc::Row &row : RowsOf(order)) {
    row.ShipQty = row.ShipOKQty = row.InvoicedQty = 0;
    row.SerialNr.clear(); // the original order has sold this unit
  }
  SetMargins(order);
}

void KeepOrder(const OrderVc &stored, OrderVc &order) {
  Keep(stored, order, &OrderVc::DelivState, &OrderVc::ShipFlag, &OrderVc::OpenFlag, &OrderVc::InvMark,
       &OrderVc::ShipMark, &OrderVc::PrintFlag2);
  KeepDownPayments(stored, order);
  KeepInRows(stored, order, &OrderVc::Row::ShipQty, &OrderVc::Row::ShipOKQty, &OrderVc::Row::InvoicedQty);
}

// ---- the check ------------------------------------------------------------------------------------------------------

int CheckProject(const OrderVc &order) {
  if (order.PRCode.empty()) return 0;
  const auto project = Find<ProjectVc>(order.PRCode);
  if (!project) return SetFieldError(msg::ProjectMissing, &OrderVc::PRCode);
  return project->CustCode == order.CustCode ? 0 : SetFieldError(msg::OtherCustomer, &OrderVc::PRCode);
}

// Deliveries and invoices refer to a row by its position. So a row that is on one of them must stay where it is, with
// the same item.
int CheckRowsInUse(const OrderVc &order, const OrderVc &stored) {
  const auto before = RowsOf(stored), rows = RowsOf(order);
  for (int place = 0; place < std::ssize(before); place++) {
    const Row &row = before[place];
    if (row.ShipQty.isZero() && row.ShipOKQty.isZero() && row.InvoicedQty.isZero()) continue;
    if (place >= std::ssize(rows) || rows[place].ArtCode != row.ArtCode || rows[place].RowKind != row.RowKind)
      return SetCellError<OrderVc>(msg::OrderInUse, place, &Row::ArtCode);
    if (rows[place].Recipe != row.Recipe) return SetCellError<OrderVc>(msg::OrderInUse, place, &Row::Recipe);
  }
  return 0;
}

int CoversWhatIsShipped(const OrderVc &order, int place) {
  const Row &row = RowsOf(order)[place];
  const bool isBelow = !row.ShipQty.isZero() && row.Quant < row.ShipQty;
  return isBelow ? SetCellError<OrderVc>(msg::QuantityBelowDelivered, place, &Row::Quant) : 0;
}

// Goods come back with a credit note, and not with a quantity below 0 in an order. Orders that already have such a row
// may keep it.
int BringsNoGoodsBack(const OrderVc &order, const OrderVc *stored) {
  const auto isReturn = [](const Row &row) {
    if (row.RowKind != SalesRow::item || !row.Quant.isNegative()) return false;
    const auto components = ComponentsOf(row.ArtCode, row.Recipe, 1);
    const auto isGoods = [](const Component &component) { return IsKeptInStock(component.item); };
    return components.empty() ? IsKeptInStock(row.ArtCode) : std::ranges::any_of(components, isGoods);
  };
  const auto rows = RowsOf(order), before = stored ? RowsOf(*stored) : std::span<Row>();
  for (int place = 0; place < std::ssize(rows); place++)
    if (isReturn(rows[place]) && !(place < std::ssize(before) && isReturn(before[place])))
      return SetCellError<OrderVc>(msg::QuantityNegative, place, &Row::Quant);
  return 0;
}

// A customer who is above his credit limit cannot order more. His stored orders can still be changed, as long as what
// is left to invoice does not rise.
int CheckCreditLimit(const OrderVc &order, const OrderVc *stored) {
  if (!Settings<CreditLimitBlock>().CreditLimitOnOrders) return 0;
  const auto value = [](const OrderVc &one) { return MultiplyByRate(OrderOpenValue(one), one.ExchRate); };
  if (stored && stored->CustCode == order.CustCode && value(order) <= value(*stored)) return 0;
  if (!GetCustomerCredit(order.CustCode).isExceeded()) return 0;
  return SetFieldError(msg::OverCreditLimit, &OrderVc::CustCode);
}

int ValidateOrder(OrderVc &order, const OrderVc *stored, Occasion) {
  WorkOutSums(order);
  if (const int error = CheckCreditLimit(order, stored)) return error;
  if (const int error = CheckNumberAndDate(order, stored)) return error;
  if (const int error = CheckCustomer(order)) return error;
  if (const int error = CheckPlannedDelivery(order, stored)) return error;
  if (!CheckObjectList({}, order.Objects, BroughtBy<CustVc>(order.CustCode)))
    return SetFieldError(0, &OrderVc::Objects);
  if (const int error = CheckTerms(order)) return error;
  if (const int error = CheckProject(order)) return error;
  if (const int error = CheckNamedLocation(order)) return error;
  if (const int error = stored ? CheckRowsInUse(order, *stored) : 0) return error;
  if (const int error = BringsNoGoodsBack(order, stored)) return error;
  return CheckItemRows(order, AccountHasVatCode<OrderVc>, ItemExists<OrderVc>, SumHasItem<OrderVc>,
                       SumHasObjects<OrderVc>, SumHasVatCode<OrderVc>, CoversWhatIsShipped);
}

// ---- the index by which reports find the orders of an object ----------------------------------------------------------

void EnterInIndex(OrderVc &order, Recid) {
  for (const Str<20> &object : ObjectsIn(order.Objects)) {
    ObjIndexVc entry = {.SerNr = order.SerNr, .Object = object, .RegNr = OrderVc::number, .TransDate = order.OrdDate};
    InsertOrUpdateRecord(ObjIndexVc::number, &entry, false);
  }
}

void TakeOutOfIndex(const OrderVc &order) {
  for (const Str<20> &object : ObjectsIn(order.Objects))
    if (const auto entry = Find<ObjIndexVc>(order.SerNr, object, std::int16_t{OrderVc::number}, order.OrdDate))
      DeleteRecordById(entry);
}

void MoveInIndex(OrderVc &order, const OrderVc &stored, Recid id) {
  if (order.Objects != stored.Objects || order.OrdDate != stored.OrdDate) TakeOutOfIndex(stored);
  EnterInIndex(order, id);
}

// ---- printing and deleting ------------------------------------------------------------------------------------------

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

// Whether a delivery still needs the order. The order may be deleted once it is finished, its deliveries are approved,
// and no date is after DeletionDate.
bool IsNeededByDeliveries(const OrderVc &order) {
  for (auto &shipment : Walk(ShipVc::By::OrderKey, order.SerNr))
    if (!shipment->OKFlag || !MayDeleteByDate(shipment->ShipDate) || !MayDeleteByDate(order.OrdDate) || order.OpenFlag)
      return true;
  return false;
}

// A down payment that is not deducted or credited yet belongs to the customer. Only the order knows how much of it is
// left, so the order may not be deleted.
bool MayDeleteOrder(const OrderVc &order, bool show) {
  if (HasDownPaymentLeft(order) || IsNeededByDeliveries(order)) return MayDeleteUnless(true, show);
  if (!IsPartlyDelivered(order)) return true;
  const bool isFinished = order.DelivState != 0 && order.ShipFlag;
  return MayDeleteUnless(!MayDeleteByDate(order.OrdDate), show, msg::OrderInUse) && MayDeleteUnless(!isFinished, show);
}

} // namespace

std::span<const RegisterRules> OrderRules() {
  static const RegisterRules rules[] = {
      Rules<OrderVc>{
          .validate = ValidateOrder,
          .afterInsert = EnterInIndex,
          .keep = KeepOrder,
          .beforeUpdate = [](OrderVc &order, const OrderVc &,
                             Recid) { order.PrintFlag = 0; }, // the printed order is out of date
          .afterUpdate = MoveInIndex,
          .actionsAfterInsert = PrintNewOrder,
          .actionsAfterUpdate = PrintChangedOrder,
          .mayDelete = MayDeleteOrder,
          .onDelete = TakeOutOfIndex,
          .defaults = BeginOrder,
          .resetDuplicate = CopyOrder,
          .completeImport = CompleteFromOtherProgram,
          .afterImport = EnterInIndex,
      },
  };
  return rules;
}
