#include "ledger/stock/costprices.h"

#include "database/records/records.h"
#include "ledger/stock/quantities.h"
#include "registers/ItemVc.h"
#include "values/CostPriceMode.h"

#include <vector>

namespace {

struct Lot {
  Str<20> item;
  m4val quantity, unitCost;
};

// Lots are counted in purchase units, and the cost price is that of a stock unit.
m4val PerStockUnit(const ItemVc &item, const m4val &unitCost) {
  return item.UnitFactor.isZero() ? unitCost : unitCost * item.UnitFactor;
}

// There is no average with goods that are missing.
m4val AverageCost(const m4val &before, const m4val &costPrice, const Lot &lot) {
  const m4val after = before + lot.quantity;
  return before <= 0 || after <= 0 ? lot.unitCost : (before * costPrice + lot.quantity * lot.unitCost) / after;
}

// The stock has all lots already. What it was before one of them is without it and those that follow.
m4val StockBefore(std::span<const Lot> lots) {
  m4val stock = GetStockLevel(lots.front().item).InStock;
  for (const Lot &lot : lots)
    if (lot.item == lots.front().item) stock -= lot.quantity;
  return stock;
}

void UpdateCostPrices(std::span<const Lot> lots) {
  for (; !lots.empty(); lots = lots.subspan(1)) {
    const Lot &lot = lots.front();
    auto item = Find<ItemVc>(lot.item);
    if (!item || item->CostPriceMode == CostPriceMode::notAtAll) continue;
    const bool isAverage = item->CostPriceMode == CostPriceMode::averageCost;
    const m4val cost = isAverage ? AverageCost(StockBefore(lots), item->CostPrice, lot) : lot.unitCost;
    if (cost == item->CostPrice) continue;
    item->CostPrice = cost;
    item->PriceDate = Today();
    StoreRecord(item);
  }
}

} // namespace

void UpdateCostPrices(const GoodsInVc &receipt) {
  std::vector<Lot> lots;
  for (const GoodsInVc::Row &row : RowsOf(receipt))
    lots.push_back({row.ItemCode, row.Qty, PerStockUnit(*Find<ItemVc>(row.ItemCode), row.UnitCost)});
  UpdateCostPrices(lots);
}

// What was not priced tells nothing. An average also holds what was bought, so it has to be in the same unit.
void UpdateCostPrices(const ProdVc &production) {
  std::vector<Lot> lots;
  for (const ProdVc::Row &row : RowsOf(production)) {
    if (row.MakeQty.isZero() || row.UnitCost.isZero()) continue;
    const auto item = Find<ItemVc>(row.ItemCode);
    const bool isAverage = item->CostPriceMode == CostPriceMode::averageCost;
    lots.push_back(
        {row.ItemCode, row.MakeQty * production.ProdQty, isAverage ? PerStockUnit(*item, row.UnitCost) : row.UnitCost});
  }
  UpdateCostPrices(lots);
}
