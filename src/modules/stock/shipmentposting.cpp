#include "modules/stock/shipments.h"

#include "blocks/CostAccBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/books/objects.h"
#include "ledger/stock/goods.h"
#include "ledger/stock/stockcost.h"
#include "registers/ItemGroupVc.h"
#include "registers/ItemVc.h"
#include "registers/LocationVc.h"
#include "registers/OrderVc.h"
#include "values/Country.h"

namespace {

Str<10> FirstNamed(std::initializer_list<Str<10>> accounts) {
  for (const Str<10> &account : accounts)
    if (!account.empty()) return account;
  return {};
}

} // namespace

void SetShipmentRowCosts(ShipVc &shipment) {
  const auto rows = RowsOf(shipment);
  std::vector<m4val> ofRows(rows.size(), m4val::blank());
  IssueCosts costs;
  for (const GoodsMove &move : MovesOf(shipment))
    if (const m4val cost = costs.cost(move.item, move.location, -move.quantity); !cost.isBlank())
      ofRows[move.row] += cost;
  for (std::size_t i = 0; i < rows.size(); i++)
    rows[i].UnitCost = ofRows[i].isBlank() ? m4val::blank() : ofRows[i] / rows[i].Qty;
}

Posting PostingOf(const ShipVc &shipment) {
  const auto &settings = Settings<CostAccBlock>();
  const auto &accounts = Settings<SalesAccBlock>();
  const Str<10> shipmentStock = Find<LocationVc>(StockLocation(shipment.Location))->StockAcc;
  const ObjectList ofOrder =
      GetCountryCode() == Country::estonia ? Find<OrderVc>(shipment.OrderNr)->Objects : ObjectList();

  Posting posting(SourceType::shipment, shipment.SerNr, shipment.ShipDate,
                  shipment.CustCode.str() + " " + shipment.Addr0.str());
  IssueCosts costs;
  for (const GoodsMove &move : MovesOf(shipment)) {
    // Rows know their cost, components do not.
    const ShipVc::Row &row = RowsOf(shipment)[move.row];
    const m4val inStock = costs.cost(move.item, move.location, -move.quantity);
    const m4val cost = M4ValRound(move.item == row.ItemCode ? row.Qty * row.UnitCost : inStock, 2);

    const auto item = Find<ItemVc>(move.item);
    const auto group = settings.AccountsFromItemGroup ? Find<ItemGroupVc>(item->Group) : Record<ItemGroupVc>();
    const ObjectList objects = CombineObjects({item->Objects, ofOrder});
    const ObjectList stockObjects = settings.StockObjectsOnCredit ? ExpandObjectList(item->Objects) : ObjectList();
    posting.debit(FirstNamed({group->CostAcc, settings.CostAcc}), cost,
                  {.objects = objects, .text = move.item, .ownRow = true});
    posting.credit(
        FirstNamed({Find<LocationVc>(move.location)->StockAcc, shipmentStock, group->StockAcc, accounts.StockAcc}),
        cost, {.objects = stockObjects});
  }
  return posting;
}
