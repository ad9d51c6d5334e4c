// What follows when a purchase order is typed. The supplier brings his address and terms. An item is known by our code or by
// his, and brings his price and units along.
#include "ledger/money/amounts.h"
#include "ledger/typing/follow.h"
#include "ledger/typing/pastrates.h"
#include "ledger/typing/planneddelivery.h"
#include "ledger/typing/typedsums.h"
#include "modules/purchase/purchaseorders.h"
#include "registers/LocationVc.h"

#include <tuple>

namespace {

using Row = POVc::Row;

// ---- the header -------------------------------------------------------------------------------------------------------

void SupplierTyped(POVc &order) {
  if (const auto supplier = Find<SupplierVc>(order.VECode)) TakeSupplier(order, *supplier);
}

// Without a location the order keeps an address that somebody has typed, but not that of the location before.
void LocationTyped(POVc &order, const POVc &before) {
  const auto address = [](auto &of) { return std::tie(of.DelAddr0, of.DelAddr1, of.DelAddr2, of.DelAddr3); };
  const auto addressOf = [](const Str<10> &code) {
    const auto location = Find<LocationVc>(code);
    return std::tuple(location->Name, location->Addr1, location->Addr2, location->Addr3);
  };
  if (Exists<LocationVc>(order.Location) || address(order) == addressOf(before.Location))
    address(order) = addressOf(order.Location);
}

// ---- sums -------------------------------------------------------------------------------------------------------------

// Whoever works out the sum himself may not know that the price is for packs, or for a hundred of them.
bool IsSumOfUnits(Row &row) {
  Row ofUnits = row;
  ofUnits.UnitFactor = ofUnits.PriceUnit = m4val::blank();
  WorkOutRow(ofUnits);
  if (ofUnits.Sum != row.Sum) return false;
  row = ofUnits;
  return true;
}

void SumTyped(Row &row) {
  Row asPriced = row;
  SetSum(asPriced);
  if (row.StockQty.isZero() || row.Sum == asPriced.Sum) return;
  asPriced.DiscPrc = m4val::blank();
  SetSum(asPriced);
  if (row.Sum == asPriced.Sum)
    row.DiscPrc = m4val::blank();
  else if (!IsSumOfUnits(row))
    TakeSum(row.Sum, row.StockQty, row.PriceUnit, row.Price, row.DiscPrc);
}

// ---- what it brings into its rows -------------------------------------------------------------------------------------

// Of the offers of its supplier that which the row names, if he has several for the item.
Row Filled(const POVc &order, Row row) {
  const auto item = Find<ItemVc>(row.ItemCode);
  const auto source = Find<ItemSupplierVc>(row.ItemCode, order.VECode, row.VEItemCode);
  if (item) source ? TakeItem(row, order, *item, *source) : TakeItem(row, order, *item);
  return row;
}

// The order may have had another rate when the item was typed. But what a supplier asks in its currency has none.
bool HasBroughtPrice(const POVc &order, const Row &row, PastRates &rates) {
  auto priceAt = [&, atRate = order](int rate) mutable {
    atRate.ExchRate = rate;
    return Filled(atRate, row).Price;
  };
  const m4val atHome = priceAt(100);
  return atHome != priceAt(200) && rates.haveMade(row.Price, atHome, PriceInCurrency);
}

// A sum that was typed stays. It is the discount that follows another price.
void FollowOrder(const POVc &order, const POVc &before, Row &row, PastRates &rates) {
  const Row old = row;
  Row was = Filled(before, row), asPriced = row;
  if (was.Price != row.Price && HasBroughtPrice(before, row, rates)) was.Price = row.Price;
  if (order.VECode != before.VECode) was.VEItemCode = row.VEItemCode; // that of another supplier means nothing to him
  Follow(row, was, Filled(order, row), &Row::VEItemCode, &Row::Comment, &Row::Price, &Row::PriceUnit, &Row::UnitFactor,
         &Row::VATCode);
  if (row.Price == old.Price && row.PriceUnit == old.PriceUnit && row.UnitFactor == old.UnitFactor) return;
  SetSum(asPriced);
  SetStockQty(row);
  if (old.Sum == asPriced.Sum) return SetSum(row);
  row.DiscPrc = m4val::blank();
  SumTyped(row);
}

// What a row has from the supplier, the currency and the kind of purchase. A rate is that of its currency.
void FollowOrder(POVc &order, const POVc &before) {
  if (order.CurncyCode != before.CurncyCode) order.ExchRate = m4val::blank();
  const auto terms = [](const POVc &of) { return std::tie(of.VECode, of.CurncyCode, of.SalesKind); };
  if (terms(order) == terms(before)) return;
  PastRates rates(before.CurncyCode);
  for (Row &row : RowsOf(order)) FollowOrder(order, before, row, rates);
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
  if (field == &POVc::VECode) SupplierTyped(order);
  if (field == &POVc::Location) LocationTyped(order, before);
  if (field == &POVc::PlanDel) order.PlanDel = InCompanyForm(order.PlanDel);
  FollowOrder(order, before);
}
