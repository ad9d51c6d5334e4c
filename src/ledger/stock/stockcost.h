// The cost of goods that leave the stock.
//
// Goods that came in first leave first, at what they have cost. Settings can keep the costs of each location apart, or
// use the cost price of the item instead.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "ledger/stock/goods.h"

#include <algorithm>
#include <functional>
#include <span>
#include <vector>

constexpr int FixedCostPrice = 5; // the CostModel that uses the item's cost price

// The cost of the whole quantity. Skips the oldest `taken` units in stock, as earlier rows of the document have used
// them. Blank when nothing is known about the cost, 0 for no quantity.
m4val FifoCost(std::string_view item, std::string_view location, const m4val &quantity, const m4val &taken = 0);
// The value of goods that come back to the stock. They get the cost of the goods that have left last, as if the same
// goods came back.
m4val ValueOfReturn(std::string_view item, std::string_view location, const m4val &quantity, const m4val &taken = 0);

// The costs of the rows of one document. Ask for them in the order of the rows, since each row uses up a part of the
// stock. A quantity below 0 means that goods come back.
//
//   IssueCosts costs;
//   for (ShipVc::Row &row : RowsOf(shipment)) row.UnitCost = costs.unitCost(row.ItemCode, row.Location, row.Qty);
class IssueCosts {
public:
  m4val cost(std::string_view item, std::string_view location, const m4val &quantity);
  // The cost of one unit. Blank if nothing is known about the cost, or if the quantity is 0.
  m4val unitCost(std::string_view item, std::string_view location, const m4val &quantity);

private:
  struct Taken {
    Str<20> item;
    Str<10> location;
    m4val quantity;
  };
  std::vector<Taken> taken_;
};

// Sets UnitCost in every row, and must be called before the goods leave the stock. An item with a recipe costs what its
// components cost.
void SetUnitCosts(ShipVc &shipment);
void SetUnitCosts(StockOutVc &issue);
// For an approved document that is imported from another program, which may not know the costs.
template <class T> void CompleteUnitCosts(T &document) {
  const auto hasCost = [](const auto &row) { return !row.UnitCost.isBlank(); };
  if (document.OKFlag && std::ranges::none_of(RowsOf(document), hasCost)) SetUnitCosts(document);
}

// A part of the cost of a row. An item with a recipe has a part for each component, any other item has one part. The
// parts add up to the cost of the row.
struct GoodsCost {
  int row;
  Str<20> item;
  Str<10> location;
  m4val cost;
};
std::vector<GoodsCost> CostsOfGoods(std::span<const GoodsMove> moves, const std::function<m4val(int row)> &costOfRow);
