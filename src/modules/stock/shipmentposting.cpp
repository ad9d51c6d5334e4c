// What a shipment puts on accounts: its goods go from the stock to the cost of sales.
#include "modules/stock/shipments.h"

#include "blocks/CostAccBlock.h"
#include "database/records/records.h"
#include "ledger/books/objects.h"
#include "ledger/stock/goods.h"
#include "ledger/stock/stockcost.h"
#include "modules/stock/stockaccounts.h"
#include "registers/ItemGroupVc.h"
#include "registers/OrderVc.h"
#include "values/Country.h"

#include <algorithm>

namespace {

ShippedGoods OnItsAccounts(const ShipVc &shipment, const GoodsMove &move) {
  const auto &settings = Settings<CostAccBlock>();
  Record<ItemGroupVc> group;
  if (settings.AccountsFromItemGroup) group = Find<ItemGroupVc>(Find<ItemVc>(move.item)->Group);
  return {move.row, move.item, group->CostAcc.empty() ? settings.CostAcc : group->CostAcc,
          StockAccountOf({move.location, shipment.Location}, group->StockAcc)};
}

m4val SumOfCosts(std::span<const ShippedGoods> goods) {
  m4val sum;
  for (const ShippedGoods &part : goods) sum += part.cost;
  return sum;
}

// The last one that has any cost takes what the roundings leave.
void ScaleTo(const m4val &total, std::span<ShippedGoods> goods) {
  const m4val sum = SumOfCosts(goods);
  ShippedGoods *last = &goods.front();
  for (ShippedGoods &part : goods) {
    if (!part.cost.isZero()) last = &part;
    part.cost = sum.isZero() ? 0 : M4ValRound(part.cost * total / sum, 2);
  }
  const m4val rest = M4ValRound(total, 2) - SumOfCosts(goods);
  last->cost += rest;
}

// A row knows what it has cost, its components do not. They share that as the stock values them, which at the approval is
// exact. Later on the stock may have lost some of them: then their cost prices tell.
void AddGoodsOfRow(std::vector<ShippedGoods> &all, const ShipVc &shipment, std::span<const GoodsMove> moves,
                   IssueCosts &costs) {
  const ShipVc::Row &row = RowsOf(shipment)[moves.front().row];
  const m4val total = row.Qty * row.UnitCost;
  std::vector<ShippedGoods> goods;
  for (const GoodsMove &move : moves) {
    goods.push_back(OnItsAccounts(shipment, move));
    goods.back().cost = costs.cost(move.item, move.location, -move.quantity);
  }
  if (M4ValRound(SumOfCosts(goods), 2) != M4ValRound(total, 2))
    for (std::size_t i = 0; i < goods.size(); i++)
      if (goods[i].cost.isBlank() && IsKeptInStock(goods[i].item))
        goods[i].cost = -moves[i].quantity * Find<ItemVc>(goods[i].item)->CostPrice;
  ScaleTo(total, goods);
  all.insert(all.end(), goods.begin(), goods.end());
}

} // namespace

std::vector<ShippedGoods> GoodsShippedBy(const ShipVc &shipment) {
  std::vector<ShippedGoods> goods;
  IssueCosts costs;
  const auto moves = MovesOf(shipment);
  for (auto first = moves.begin(); first != moves.end();) {
    const auto end = std::find_if(first, moves.end(), [&](const GoodsMove &move) { return move.row != first->row; });
    AddGoodsOfRow(goods, shipment, {first, end}, costs);
    first = end;
  }
  return goods;
}

Posting PostingOf(const ShipVc &shipment) {
  const ObjectList ofOrder =
      GetCountryCode() == Country::estonia ? Find<OrderVc>(shipment.OrderNr)->Objects : ObjectList();
  Posting posting(SourceType::shipment, shipment.SerNr, shipment.ShipDate,
                  shipment.CustCode.str() + " " + shipment.Addr0.str());
  for (const ShippedGoods &goods : GoodsShippedBy(shipment)) {
    const Str<20> ofItem = Find<ItemVc>(goods.item)->Objects;
    const ObjectList objects = CombineObjects({ofItem, ofOrder});
    const ObjectList stockObjects =
        Settings<CostAccBlock>().StockObjectsOnCredit ? ExpandObjectList(ofItem) : ObjectList();
    posting.debit(goods.costAccount, goods.cost, {.objects = objects, .text = goods.item, .ownRow = true});
    posting.credit(goods.stockAccount, goods.cost, {.objects = stockObjects});
  }
  return posting;
}
