// Deliveries. In the code they are called shipments.
#include "modules/stock/shipments.h"

#include "blocks/AutoActionBlock.h"
#include "ledger/records/actions.h"
#include "ledger/records/approving.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockcost.h"
#include "ledger/typing/businesscalls.h"
#include "messages/Sales.h"
#include "messages/Stock.h"
#include "modules/sales/creditnotes.h"
#include "modules/stock/door.h"
#include "modules/stock/goodscheck.h"
#include "registers/ItemVc.h"
#include "texts/SalesDocuments.h"

#include <algorithm>
#include <map>

namespace {

using Row = ShipVc::Row;

void BeginShipment(ShipVc &shipment) {
  BlankAmounts(shipment);
  shipment.ShipDate = Today();
  shipment.OrderNr = shipment.WaybillNr = -1;
  TakeNumberAway(shipment);
}

void CopyShipment(ShipVc &shipment) {
  shipment.CostInvoice = 0;
  CopyUnapproved(shipment);
}

// Whether Qty is the quantity that was proposed: what is left to deliver, but not more than was in stock.
bool HasProposedQuantity(const Row &row) {
  return row.Qty == (row.InStock.isBlank() ? row.ToShipQty : std::max(std::min(row.ToShipQty, row.InStock), m4val()));
}

// After a change of the location, proposes the quantities again from the stock at the new location. A quantity that the
// user has typed stays.
void ProposeQuantities(ShipVc &shipment) {
  const Record<ShipVc> typed(shipment);
  SetShipmentCosts(shipment);
  // Puts back the quantities that the user has typed.
  for (int place = 0; place < std::ssize(RowsOf(shipment)); place++)
    if (!HasProposedQuantity(typed.rows()[place])) RowsOf(shipment)[place].Qty = typed.rows()[place].Qty;
}

// When the location of a row changes, its quantity is proposed again from the stock there. Rows without ToShipQty are
// skipped: their quantity is filled in when the delivery is stored.
void LocationTyped(ShipVc &shipment, const ShipVc &, FieldRef field) {
  if (field == &ShipVc::Location) return ProposeQuantities(shipment);
  Row &row = RowsOf(shipment)[field.row];
  if (field != &Row::Location || row.ToShipQty.isBlank()) return;
  Record<ShipVc> alone;
  alone->Location = shipment.Location;
  AddRow(*alone, row);
  ProposeQuantities(*alone);
  if (!alone.rows().empty()) row = alone.rows()[0];
}

void KeepShipment(const ShipVc &stored, ShipVc &shipment) {
  Keep(stored, shipment, &ShipVc::PrintFlag, &ShipVc::CostInvoice);
}

// ---- the check ------------------------------------------------------------------------------------------------------

bool NeedsLocation(const ShipVc &shipment) {
  return std::ranges::any_of(RowsOf(shipment),
                             [](const Row &row) { return !row.ItemCode.empty() && row.Location.empty(); });
}

int CheckRows(const ShipVc &shipment, Occasion occasion) {
  auto order = occasion == Occasion::store ? Find<OrderVc>(shipment.OrderNr) : Record<OrderVc>();
  const auto rows = RowsOf(shipment);
  for (int place = 0; place < std::ssize(rows); place++) {
    const Row &row = rows[place];
    bool isTooMuch = row.Qty > row.ToShipQty;
    if (row.OrdRow >= 0 && row.OrdRow < std::ssize(order.rows())) {
      OrderVc::Row &ordered = order.rows()[row.OrdRow];
      ordered.ShipOKQty += row.Qty; // several rows of the delivery may refer to the same row of the order
      isTooMuch |= row.Qty > 0 && ordered.ShipOKQty > ordered.Quant;
    }
    if (isTooMuch) return SetCellError<ShipVc>(msg::QuantityAboveOrder, place, &Row::Qty);
    if (!row.ItemCode.empty() && !Exists<ItemVc>(row.ItemCode))
      return SetCellError<ShipVc>(msg::ItemMissing, place, &Row::ItemCode);
  }
  return 0;
}

// Refuses returns of more goods than the customer still has.
int CheckReturns(const ShipVc &shipment) {
  const auto order = Find<OrderVc>(shipment.OrderNr);
  std::map<std::string, m4val> leftOf; // by item: the quantity that the customer can still return
  for (int place = 0; const Row &row : RowsOf(shipment)) {
    const int at = place++;
    if (row.Qty >= 0 || row.OrdRow < 0 || row.OrdRow >= std::ssize(order.rows())) continue;
    // The item in the order, and not the one in `row`: they differ if another item was delivered instead.
    const Str<20> &item = order.rows()[row.OrdRow].ArtCode;
    const auto [known, isFirst] = leftOf.try_emplace(item.str());
    m4val &left = known->second;
    if (isFirst) left = LeftWithCustomer(shipment.OrderNr, item);
    if (-row.Qty > left)
      return SetCellError<ShipVc>(texts::SalesDocuments::CameBackAlready, at, &Row::Qty, M4ValToText(left, 2));
    left += row.Qty;
  }
  return 0;
}

// Whether no row has a quantity. Such a delivery may not be approved: after the approval, neither the delivery nor its
// order could be deleted.
bool DeliversNothing(const ShipVc &shipment) {
  return std::ranges::all_of(RowsOf(shipment), [](const Row &row) { return row.Qty.isZero(); });
}

int CheckGoods(const ShipVc &shipment) {
  if (shipment.OKFlag && DeliversNothing(shipment))
    return SetCellError<ShipVc>(texts::SalesDocuments::EnterQuantity, 0, &Row::Qty);
  if (const int error = CheckReturns(shipment)) return error;
  auto moves = MovesOf(shipment);
  if (const int error = CheckStock<ShipVc>(moves, &Row::Qty)) return error;
  std::erase_if(moves, [](const GoodsMove &move) { return move.quantity > 0; });
  return CheckSerialNumbers<ShipVc>(moves);
}

int ValidateShipment(ShipVc &shipment, const ShipVc *stored, Occasion occasion) {
  if (stored && stored->OKFlag) return 0;
  if (!stored) CompleteShipment(shipment);
  if (const int error = CheckNumberAndDate(shipment, stored)) return error;
  if (const int error = CheckLocation(shipment, occasion == Occasion::store && NeedsLocation(shipment))) return error;
  if (const int error = occasion == Occasion::store ? CheckLocationsOfRows(shipment) : 0) return error;
  if (const int error = CheckRows(shipment, occasion)) return error;
  if (const int error = occasion == Occasion::store ? CheckGoods(shipment) : 0) return error;
  if (!shipment.OKFlag) return 0;
  if (occasion == Occasion::store) SetUnitCosts(shipment);
  return PostsItsCost(shipment) ? PreparePosting<ShipVc>(PostingOf(shipment)) : 0;
}

// ---- approving ------------------------------------------------------------------------------------------------------
// PostApproved() only stores the ledger transaction. The goods are taken out of the stock by
// ledger/stock/quantityrules.cpp.

void PostApproved(ShipVc &shipment, const ShipVc *stored = nullptr) {
  if (!IsApprovedNow(shipment, stored)) return;
  shipment.PrintFlag = 0; // it was set for the picking list; the delivery note is not printed yet
  StorePreparedPosting(SourceType::shipment, shipment.SerNr);
}

void CompleteImported(ShipVc &shipment) {
  if (Exists<ShipVc>(shipment.SerNr)) return;
  CompleteShipment(shipment);
  CompleteUnitCosts(shipment);
}

bool MayDeleteShipment(const ShipVc &shipment, bool show) {
  const bool isNeeded = shipment.OKFlag && (!MayDeleteByDate(shipment.ShipDate) || Exists<OrderVc>(shipment.OrderNr));
  return MayDeleteUnless(isNeeded, show, msg::ApprovedOrOfOrder);
}

void PrintApproved(Recid id) {
  if (Settings<AutoActionBlock>().PrintShipment == 1) RunRecordAction(RecordActions::printShipment, ShipVc::number, id);
}
void PrintNewShipment(ShipVc &shipment, Recid id) {
  if (shipment.OKFlag) PrintApproved(id);
}
void PrintChangedShipment(ShipVc &shipment, const ShipVc &stored, Recid id) {
  if (IsApprovedNow(shipment, &stored)) PrintApproved(id);
}

} // namespace

std::span<const RegisterRules> ShipmentRules() {
  static const RegisterRules rules[] = {
      Rules<ShipVc>{
          .validate = ValidateShipment,
          .beforeInsert = [](ShipVc &shipment) { PostApproved(shipment); },
          .keep = KeepShipment,
          .approvals = {{&ShipVc::OKFlag}},
          .beforeUpdate = [](ShipVc &shipment, const ShipVc &stored, Recid) { PostApproved(shipment, &stored); },
          .actionsAfterInsert = PrintNewShipment,
          .actionsAfterUpdate = PrintChangedShipment,
          .mayDelete = MayDeleteShipment,
          .defaults = BeginShipment,
          .resetDuplicate = CopyShipment,
          .typed = LocationTyped,
          .typedFields = {&ShipVc::Location, &Row::ItemCode, &Row::Location},
          .completeImport = CompleteImported,
      },
  };
  return rules;
}

std::span<const RecordAction> ShipmentActions() {
  static const RecordAction actions[] = {
      Action<ShipVc>{.number = RecordActions::approveShipment,
                     .run = ApproveAndStore<ShipVc>,
                     .afterStore = [](const ShipVc &, Recid id) { PrintApproved(id); }},
  };
  return actions;
}
