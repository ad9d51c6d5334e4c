// What follows when a purchase order is typed. The supplier brings his address and terms. An item is known by our code or by
// his, and brings his price and units along.
#include "ledger/money/amounts.h"
#include "ledger/typing/planneddelivery.h"
#include "modules/purchase/purchaseorders.h"
#include "registers/LocationVc.h"

namespace {

using Row = POVc::Row;

// ---- the header -------------------------------------------------------------------------------------------------------

// What stands in the rows is ordered from him now, by his codes. Prices, texts and quantities are as they were agreed.
void SupplierTyped(POVc &order, const Str<20> &supplierBefore) {
  if (const auto supplier = Find<SupplierVc>(order.VECode)) TakeSupplier(order, *supplier);
  for (Row &row : RowsOf(order))
    if (!row.ItemCode.empty() || !supplierBefore.empty())
      row.VEItemCode = Find<ItemSupplierVc>(row.ItemCode, order.VECode)->VEItemCode;
}

void LocationTyped(POVc &order) {
  const auto location = Find<LocationVc>(order.Location);
  if (!location) return;
  order.DelAddr0 = location->Name;
  order.DelAddr1 = location->Addr1;
  order.DelAddr2 = location->Addr2;
  order.DelAddr3 = location->Addr3;
}

// ---- rows -------------------------------------------------------------------------------------------------------------

// A price that was typed stays where the right item has none. One that the wrong item has brought goes with it.
void KeepTypedPrice(const POVc &order, Row &row, const Row &before) {
  if (!row.Price.isZero() || before.Price.isZero()) return;
  Row brought;
  if (const auto item = Find<ItemVc>(before.ItemCode)) TakeItem(brought, order, *item);
  if (brought.Price != before.Price) row.Price = before.Price;
}

void ItemTyped(const POVc &order, Row &row, const Row &before) {
  const auto item = Find<ItemVc>(row.ItemCode);
  if (!item) return;
  TakeItem(row, order, *item);
  KeepTypedPrice(order, row, before);
  WorkOutRow(row);
}

void SuppliersCodeTyped(const POVc &order, Row &row, const Row &before) {
  if (row.VEItemCode.empty()) return;
  const auto source = Find(ItemSupplierVc::By::VEItemCode, order.VECode, row.VEItemCode);
  if (!source || source->ItemCode == row.ItemCode) return;
  TakeItem(row, order, *Find<ItemVc>(source->ItemCode), *source);
  KeepTypedPrice(order, row, before);
  WorkOutRow(row);
}

void StockQuantityTyped(Row &row) {
  row.Qty = row.StockQty.isBlank() || row.UnitFactor.isZero() ? row.StockQty : row.StockQty * row.UnitFactor;
  SetSum(row);
}

// Whoever works out the sum himself may not know that the price is for packs, or for a hundred of them.
bool IsSumOfUnits(Row &row) {
  Row ofUnits = row;
  ofUnits.UnitFactor = ofUnits.PriceUnit = m4val::blank();
  WorkOutRow(ofUnits);
  if (ofUnits.Sum != row.Sum) return false;
  row = ofUnits;
  return true;
}

// Goods are received by their price. So a sum becomes the price where there is none, and else the discount.
void SumTyped(Row &row) {
  Row asPriced = row;
  SetSum(asPriced);
  if (row.StockQty.isZero() || row.Sum == asPriced.Sum) return;
  const m4val full = M4ValMulDivDisc(row.StockQty, row.Price, row.PriceUnit, {});
  if (full.isZero()) {
    row.Price = M4ValRound(row.Sum * (row.PriceUnit.isZero() ? 1 : row.PriceUnit) / row.StockQty, 3);
    row.DiscPrc = m4val::blank();
  } else if (!IsSumOfUnits(row)) {
    row.DiscPrc = M4ValRound(M4ValTimes100(full - row.Sum) / full, 1);
  }
}

void CellTyped(POVc &order, const POVc &before, FieldRef cell) {
  const auto rowsBefore = RowsOf(before);
  const Row rowBefore = cell.row < std::ssize(rowsBefore) ? rowsBefore[cell.row] : Row();
  Row &row = RowsOf(order)[cell.row];
  if (cell == &Row::ItemCode) ItemTyped(order, row, rowBefore);
  if (cell == &Row::VEItemCode) SuppliersCodeTyped(order, row, rowBefore);
  if (cell == &Row::Qty || cell == &Row::UnitFactor) WorkOutRow(row);
  if (cell == &Row::Price || cell == &Row::DiscPrc || cell == &Row::PriceUnit) SetSum(row);
  if (cell == &Row::StockQty) StockQuantityTyped(row);
  if (cell == &Row::Sum) SumTyped(row);
}

} // namespace

void PurchaseOrderTyped(POVc &order, const POVc &before, FieldRef field) {
  if (field.isCell()) return CellTyped(order, before, field);
  if (field == &POVc::VECode) SupplierTyped(order, before.VECode);
  if (field == &POVc::Location) LocationTyped(order);
  if (field == &POVc::PlanDel) order.PlanDel = InCompanyForm(order.PlanDel);
}
