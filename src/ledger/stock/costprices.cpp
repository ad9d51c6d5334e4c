#include "ledger/stock/costprices.h"

#include "database/records/records.h"
#include "ledger/stock/lots.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/standardcost.h"
#include "registers/ItemVc.h"
#include "values/CostPriceMode.h"

#include <vector>

namespace {

struct Lot {
  Str<20> item;
  m4val quantity, unitCost;
};

// The average cost after the lot came in. Blank if the stock was 0 or less before the lot, or is 0 or less after it:
// there is no average then.
m4val AverageCost(const m4val &before, const m4val &costPrice, const Lot &lot) {
  const m4val after = before + lot.quantity;
  if (before <= 0 || after <= 0) return m4val::blank();
  const m4val average = (before * costPrice + lot.quantity * lot.unitCost) / after;
  return average > 0 ? average : m4val::blank();
}

// The cost of the newest goods in stock, after `lot` has come in. If `lot` has a quantity below 0, goods were returned.
// Then it is the cost of the newest goods that are left.
m4val LastCost(const Lot &lot) {
  if (lot.quantity > 0) return lot.unitCost;
  m4val cost = m4val::blank();
  ForEachLot(lot.item, {}, {}, [&](const StockLot &newest) {
    cost = newest.unitCost;
    return false;
  });
  return cost;
}

// The stock before the first of these lots came in. The stored quantity includes all lots already, so they are
// subtracted.
m4val StockBefore(std::span<const Lot> lots) {
  m4val stock = GetStockLevel(lots.front().item).InStock;
  for (const Lot &lot : lots)
    if (lot.item == lots.front().item) stock -= lot.quantity;
  return stock;
}

void UpdateCostPrices(std::span<const Lot> lots, const tLongDate &day) {
  for (; !lots.empty(); lots = lots.subspan(1)) {
    const Lot &lot = lots.front();
    auto item = Find<ItemVc>(lot.item);
    if (!item || item->CostPriceMode == CostPriceMode::notAtAll) continue;
    m4val cost = m4val::blank();
    if (item->CostPriceMode == CostPriceMode::averageCost) cost = AverageCost(StockBefore(lots), item->CostPrice, lot);
    if (cost.isBlank()) cost = LastCost(lot);
    if (cost.isZero() || cost == item->CostPrice) continue;
    const m4val before = std::exchange(item->CostPrice, cost);
    item->PriceDate = Today();
    StoreRecord(item);
    FollowCostPrice(*item, before, day);
  }
}

} // namespace

// Rows without a cost do not change the cost price.
void UpdateCostPrices(const GoodsInVc &receipt) {
  std::vector<Lot> lots;
  for (const GoodsInVc::Row &row : RowsOf(receipt))
    if (!row.UnitCost.isZero()) lots.push_back({row.ItemCode, row.Qty, row.UnitCost});
  UpdateCostPrices(lots, receipt.TransDate);
}
void UpdateCostPrices(const ProdVc &production) {
  std::vector<Lot> lots;
  for (const ProdVc::Row &row : RowsOf(production))
    if (!row.MakeQty.isZero() && !row.UnitCost.isZero())
      lots.push_back({row.ItemCode, row.MakeQty * production.ProdQty, row.UnitCost});
  UpdateCostPrices(lots, production.TransDate);
}
