// What goods cost that leave the stock.
//
// First in, first out: the stock consists of what came in last, and an issue takes the oldest of it. A company can keep
// the costs of each location apart, or take the cost price of the item instead.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "ledger/stock/goods.h"

#include <algorithm>
#include <functional>
#include <span>
#include <vector>

constexpr int FixedCostPrice = 5; // the CostModel that takes it

// Of the whole quantity. It begins behind the units that are `taken` already, as by earlier rows of the document. Blank
// when nothing is known about the cost, 0 for no quantity.
m4val FifoCost(std::string_view item, std::string_view location, const m4val &quantity, const m4val &taken = 0);
// Goods that come back are the oldest in the stock: they are worth what they will cost when they leave again.
m4val ValueOfReturn(std::string_view item, std::string_view location, const m4val &quantity, const m4val &taken = 0);

// The rows of one document, in their order: each takes what those before it have left. Below 0 the goods come back.
//
//   IssueCosts costs;
//   for (ShipVc::Row &row : RowsOf(shipment)) row.UnitCost = costs.unitCost(row.ItemCode, row.Location, row.Qty);
class IssueCosts {
public:
  m4val cost(std::string_view item, std::string_view location, const m4val &quantity);
  m4val unitCost(std::string_view item, std::string_view location, const m4val &quantity); // blank for no quantity too

private:
  struct Taken {
    Str<20> item;
    Str<10> location;
    m4val quantity;
  };
  std::vector<Taken> taken_;
};

// Into every row, before the goods leave the stock. A recipe costs what its components do.
void SetUnitCosts(ShipVc &shipment);
void SetUnitCosts(StockOutVc &issue);
// Of one that comes approved from another program, which may not know them.
template <class T> void CompleteUnitCosts(T &document) {
  const auto hasCost = [](const auto &row) { return !row.UnitCost.isBlank(); };
  if (document.OKFlag && std::ranges::none_of(RowsOf(document), hasCost)) SetUnitCosts(document);
}

// What went into the costs of rows: an item, or each of its components. Those of a row add up to what the row has cost.
struct GoodsCost {
  int row;
  Str<20> item;
  Str<10> location;
  m4val cost;
};
std::vector<GoodsCost> CostsOfGoods(std::span<const GoodsMove> moves, const std::function<m4val(int row)> &costOfRow);
