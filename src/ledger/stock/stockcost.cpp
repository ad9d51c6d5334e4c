#include "ledger/stock/stockcost.h"

#include "blocks/CostAccBlock.h"
#include "blocks/CostModelBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/stock/quantities.h"
#include "registers/FifoVc.h"
#include "registers/ItemVc.h"
#include "values/ItemKind.h"

#include <algorithm>
#include <ranges>

namespace {

constexpr int FixedCostPrice = 5; // cost model

bool CostsPerLocation() { return Settings<CostAccBlock>().CostPerLocation; }

// Goes through the stock from its newest units to its oldest, one lot after the other. What is issued are the oldest: a
// lot supplies as much of it as lies behind the older units.
class Issue {
public:
  Issue(const m4val &stock, const m4val &quantity) : stock_(stock), open_(quantity) {}

  bool isDone() const { return stock_ <= 0; }
  // The newest lot supplies also what the stock does not have.
  void take(const m4val &lot, const m4val &unitCost) {
    if (isDone()) return;
    const m4val older = stock_ - lot;
    if (older <= open_) {
      const m4val supplied = older.isNegative() ? open_ : open_ - older;
      cost_ += supplied * unitCost;
      open_ -= supplied;
    }
    stock_ = older;
  }
  const m4val &cost() const { return cost_; }

private:
  m4val stock_, open_; // units not found in a lot yet; units without a cost yet
  m4val cost_ = m4val::blank();
};

// Each row of the item is a lot. Those of a document are taken from the last to the first.
template <class T, class Lot>
void TakeLots(Issue &issue, std::int32_t number, std::string_view item, Str<10> T::*at, std::string_view location,
              Lot lot) {
  const auto document = Find<T>(number);
  if (!document || (!location.empty() && StockLocation((*document).*at) != location)) return;
  for (const auto &row : document.rows() | std::views::reverse)
    if (row.ItemCode == item)
      if (const auto [quantity, unitCost] = lot(*document, row); quantity > 0) issue.take(quantity, unitCost);
}

using Lot = std::pair<m4val, m4val>; // quantity and unit cost

Lot ReceivedLot(const GoodsInVc &, const GoodsInVc::Row &row) { return {row.Qty, row.UnitCost}; }
Lot ProducedLot(const ProdVc &production, const ProdVc::Row &row) {
  return {row.MakeQty * production.ProdQty, row.UnitCost};
}
// Without a new cost at its destination an item keeps that of its origin.
Lot MovedLot(const StockMovVc &movement, const StockMovVc::Row &row) {
  return {row.Qty, row.NewCost.isZero() ? row.OldCost : MultiplyByRate(row.NewCost, movement.ExchRate, 5)};
}

} // namespace

m4val FifoCost(std::string_view code, std::string_view at, const m4val &quantity, const m4val &taken) {
  if (quantity <= 0) return 0;
  const auto item = Find<ItemVc>(code);
  if (item->ItemType != ItemKind::stocked) return m4val::blank();
  if (Settings<CostModelBlock>().CostModel == FixedCostPrice) return quantity * item->CostPrice;

  const Str<10> location = CostsPerLocation() ? StockLocation(at) : Str<10>();
  Issue issue(GetStockLevel(item->Code, location).InStock - taken, quantity);
  Record<FifoVc> entry;
  entry->ItemCode = item->Code;
  entry->InFlag = 1;
  Found place;
  bool found = FindRecordBackByKey(FifoVc::number, FifoVc::By::FIFO.name, entry.buffer(), 2, true, &place);
  while (found && entry->ItemCode == item->Code && entry->InFlag && !issue.isDone()) {
    switch (entry->SourceReg) {
    case GoodsInVc::number:
      TakeLots(issue, entry->SourceNr, item->Code, &GoodsInVc::Location, location, ReceivedLot);
      break;
    case ProdVc::number: TakeLots(issue, entry->SourceNr, item->Code, &ProdVc::Location, location, ProducedLot); break;
    case StockMovVc::number: // between locations that share their costs nothing changes
      if (!location.empty()) TakeLots(issue, entry->SourceNr, item->Code, &StockMovVc::ToLocation, location, MovedLot);
      break;
    }
    found = ReadNthRecordByKey(FifoVc::number, FifoVc::By::FIFO.name, --place.position, entry.buffer());
  }
  return issue.cost();
}

m4val ValueOfReturn(std::string_view item, std::string_view location, const m4val &quantity, const m4val &taken) {
  return FifoCost(item, location, quantity, taken - quantity);
}

m4val IssueCosts::cost(std::string_view item, std::string_view at, const m4val &quantity) {
  const Str<10> location = CostsPerLocation() ? StockLocation(at) : Str<10>();
  auto taken = std::ranges::find_if(
      taken_, [&](const Taken &other) { return other.item == item && other.location == location; });
  if (taken == taken_.end()) taken = taken_.insert(taken_.end(), {item, location, 0});
  const m4val cost = quantity.isNegative() ? -ValueOfReturn(item, location, -quantity, taken->quantity)
                                           : FifoCost(item, location, quantity, taken->quantity);
  taken->quantity += quantity;
  return cost;
}

m4val IssueCosts::unitCost(std::string_view item, std::string_view location, const m4val &quantity) {
  return cost(item, location, quantity) / quantity;
}
