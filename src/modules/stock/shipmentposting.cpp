// What a shipment puts on accounts: its goods go from the stock to the cost of sales.
#include "modules/stock/shipments.h"

#include "blocks/CostAccBlock.h"
#include "blocks/PostingBlock.h"
#include "database/records/records.h"
#include "ledger/books/objects.h"
#include "ledger/money/totals.h"
#include "ledger/records/periods.h"
#include "ledger/stock/stockaccounts.h"
#include "ledger/stock/stockcost.h"
#include "registers/ItemGroupVc.h"
#include "registers/OrderVc.h"
#include "values/Country.h"
#include "values/InvoiceKind.h"

#include <algorithm>
#include <set>

namespace {

std::set<std::int32_t> OrdersOnInvoice(const InvoiceVc &invoice) {
  std::set<std::int32_t> orders;
  const auto isOfOrder = [](const InvoiceVc::Row &row) { return row.RowKind == SalesRow::item && row.OrdRow >= 0; };
  if (invoice.OrderNr != -1 && std::ranges::any_of(RowsOf(invoice), isOfOrder)) orders.insert(invoice.OrderNr);
  if (const auto sources = SourcesOf(invoice))
    for (const InvSourceVc::Row &row : sources.rows())
      if (row.SourceReg == OrderVc::number) orders.insert(row.SourceNr);
  return orders;
}

// Its own transaction may have been cleared away with those of its year.
bool IsUnposted(const ShipVc &shipment) {
  return shipment.OKFlag && !shipment.CostInvoice && shipment.ShipDate >= Settings<PostingBlock>().ShipmentFrom &&
         !MayDeleteByDate(shipment.ShipDate) && !Exists<TransactionVc>(SourceType::shipment, shipment.SerNr);
}

} // namespace

Str<10> CostAccountOf(std::string_view item) {
  if (UsesAccountsOfGroups())
    if (const Str<10> account = Find<ItemGroupVc>(Find<ItemVc>(item)->Group)->CostAcc; !account.empty()) return account;
  return Settings<CostAccBlock>().CostAcc;
}

ObjectList ObjectsOfDeliveredCost(std::string_view item, std::int32_t order) {
  const ObjectList ofOrder = GetCountryCode() == Country::estonia ? Find<OrderVc>(order)->Objects : ObjectList();
  return CombineObjects({Find<ItemVc>(item)->Objects, ofOrder});
}

std::vector<ShippedGoods> GoodsShippedBy(const ShipVc &shipment) {
  const auto costOfRow = [&](int row) { return RowsOf(shipment)[row].Qty * RowsOf(shipment)[row].UnitCost; };
  std::vector<ShippedGoods> goods;
  for (const GoodsCost &part : CostsOfGoods(MovesOf(shipment), costOfRow))
    goods.push_back(
        {part.row, part.item, CostAccountOf(part.item), StockAccountOf(part.item, part.location), part.cost});
  return goods;
}

Posting PostingOf(const ShipVc &shipment) {
  Posting posting(SourceType::shipment, shipment.SerNr, shipment.ShipDate,
                  shipment.CustCode.str() + " " + shipment.Addr0.str());
  for (const ShippedGoods &goods : GoodsShippedBy(shipment)) {
    const ObjectList objects = ObjectsOfDeliveredCost(goods.item, shipment.OrderNr);
    posting.debit(goods.costAccount, goods.cost, {.objects = objects, .text = goods.item, .ownRow = true});
    posting.credit(goods.stockAccount, goods.cost, {.objects = ObjectsOnStock(goods.item)});
  }
  return posting;
}

// A company whose goods do not enter the stock account has nothing to take out of it.
std::vector<Record<ShipVc>> DeliveriesPostedBy(const InvoiceVc &invoice) {
  std::vector<Record<ShipVc>> deliveries;
  if (invoice.InvType == InvoiceKind::credit || !IsPosted(SourceType::goodsReceipt, invoice.TransDate))
    return deliveries;
  for (const std::int32_t order : OrdersOnInvoice(invoice)) {
    const bool isApproved = Find<InvoiceVc>(invoice.SerNr)->OKFlag;
    for (auto &shipment : Walk(ShipVc::By::OrderKey, order))
      if (isApproved ? shipment->CostInvoice == invoice.SerNr : IsUnposted(*shipment)) deliveries.push_back(shipment);
  }
  return deliveries;
}
