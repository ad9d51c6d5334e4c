// What the goods on an invoice have cost the company. Items with a recipe cost what their components do.
#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/money/prices.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/recipes.h"
#include "ledger/stock/stockaccounts.h"
#include "ledger/stock/stockcost.h"
#include "modules/sales/invoices.h"
#include "modules/stock/shipments.h"
#include "registers/ItemGroupVc.h"
#include "values/PostedCost.h"

namespace {

using Row = InvoiceVc::Row;

m4val PerUnit(const m4val &price, const m4val &units) { return units.isZero() ? price : price / units; }

// The item's price per unit, in home currency and without VAT. If the item has no price, that of the row.
m4val BasePrice(const InvoiceVc &invoice, const Row &row, const ItemVc &item) {
  if (!item.Price.isZero()) return PerUnit(OwnPriceFor(item.Code, item.Price, {}), item.PriceQty);
  const m4val price = AmountLessVat(row.VATCode, MultiplyByRate(row.Price, invoice.ExchRate), invoice.InclVAT);
  return PerUnit(price, row.PriceUnit);
}

m4val UnitCost(const InvoiceVc &invoice, const Row &row, const ItemVc &item, const ItemGroupVc &group) {
  switch (group.CostMode) {
  case PostedCost::costPrice:
    return ComponentsOf(item.Code, row.Recipe, 1).empty() ? item.CostPrice + item.ExtraCost : RecipeCost(row.Recipe);
  case PostedCost::percentageOfBasePrice:
    return M4ValDiv100((BasePrice(invoice, row, item) + item.ExtraCost) * group.CostPct);
  case PostedCost::costOfTheRow: return row.RowCost;
  case PostedCost::stockValue: return row.FIFOCost;
  default: return 0;
  }
}

// A row of a delivery. `left` is the quantity that is not assigned to a row of the credit note yet.
struct Shipped {
  Str<20> item;
  m4val quantity, left;
  std::vector<ShippedGoods> goods = {};
};

std::vector<Shipped> ShippedFor(const std::set<std::int32_t> &orders) {
  std::vector<Shipped> shipped;
  for (const std::int32_t order : orders)
    for (auto &shipment : Walk(ShipVc::By::OrderKey, order)) {
      if (!shipment->OKFlag) continue;
      const std::size_t first = shipped.size();
      for (const ShipVc::Row &row : shipment.rows()) shipped.push_back({row.ItemCode, row.Qty, row.Qty});
      for (const ShippedGoods &goods : GoodsShippedBy(*shipment)) shipped[first + goods.row].goods.push_back(goods);
    }
  return shipped;
}

} // namespace

void SetRowCosts(InvoiceVc &invoice) {
  const auto rows = RowsOf(invoice);
  for (Row &row : rows)
    if (row.RowKind == SalesRow::item && row.OrdRow == -1) row.FIFOCost = m4val::blank();
  IssueCosts costs;
  for (const GoodsMove &move : MovesOfRows(invoice)) {
    Row &row = rows[move.row];
    if (row.OrdRow != -1 || row.Quant.isZero()) continue;
    const m4val cost = costs.cost(move.item, move.location, -move.quantity);
    if (!cost.isBlank()) row.FIFOCost += cost / (IsCreditNote(invoice) ? -row.Quant : row.Quant);
  }
}

CostOfGoods CostOfRow(const InvoiceVc &invoice, const Row &row) {
  const auto item = Find<ItemVc>(row.ArtCode);
  if (!item) return {};
  const auto group = Find<ItemGroupVc>(item->Group);
  const auto &accounts = Settings<SalesAccBlock>();
  // Without an item group, the cost is the value that goods receipts have posted to the stock account.
  if (!group && IsPosted(SourceType::goodsReceipt, invoice.TransDate))
    return {-1, accounts.CostAcc, accounts.StockAcc, M4ValRound(row.FIFOCost * row.Quant, 2)};
  return {-1, group->CostAcc.empty() ? accounts.CostAcc : group->CostAcc, group->StockAcc,
          M4ValRound(UnitCost(invoice, row, *item, *group) * row.Quant, 2)};
}

std::vector<CostOfGoods> CostsOfRows(const InvoiceVc &invoice) {
  std::vector<CostOfGoods> ofRows;
  for (const Row &row : RowsOf(invoice)) ofRows.push_back(CostOfRow(invoice, row));
  std::vector<CostOfGoods> costs;
  for (const GoodsCost &part : CostsOfGoods(MovesOfRows(invoice), [&](int row) { return ofRows[row].amount; })) {
    CostOfGoods &cost = costs.emplace_back(ofRows[part.row]);
    cost.row = part.row;
    cost.amount = part.cost;
    if (!IsKeptInStock(part.item)) continue;
    if (part.item != RowsOf(invoice)[part.row].ArtCode && UsesAccountsOfGroups())
      cost.costAccount = CostAccountOf(part.item);
    cost.stockAccount = StockAccountOf(part.item, part.location);
    cost.item = part.item;
  }
  return costs;
}

// Uses the stock value of the returned goods (FIFOCost) or, for rows without it, the cost of their delivery.
std::optional<std::vector<CostOfGoods>> CostsOfReturn(const InvoiceVc &creditNote,
                                                      const std::set<std::int32_t> &orders) {
  const auto rows = RowsOf(creditNote);
  const auto valueOf = [&](int row) { return M4ValRound(rows[row].FIFOCost * rows[row].Quant, 2); };
  std::vector<Shipped> shipped = ShippedFor(orders);
  std::vector<CostOfGoods> costs;
  for (const GoodsCost &part : CostsOfGoods(MovesOfRows(creditNote), valueOf))
    if (!rows[part.row].FIFOCost.isBlank())
      costs.push_back(
          {part.row, CostAccountOf(part.item), StockAccountOf(part.item, part.location), part.cost, part.item});
  for (const Row &row : rows) {
    if (row.RowKind != SalesRow::item || row.ArtCode.empty()) continue;
    m4val left = row.Quant;
    for (Shipped &lot : shipped) {
      const m4val part = M4ValMin(left, lot.left);
      if (lot.item != row.ArtCode || part <= 0) continue;
      m4val sum; // only this running total is rounded: rounding each component could lose cents
      for (const ShippedGoods &goods : lot.goods) {
        const m4val before = M4ValRound(sum, 2);
        sum += goods.cost * part / lot.quantity;
        if (row.FIFOCost.isBlank())
          costs.push_back({int(&row - rows.data()), goods.costAccount, goods.stockAccount, M4ValRound(sum, 2) - before,
                           goods.item});
      }
      lot.left -= part;
      left -= part;
    }
    if (left > 0) return std::nullopt;
  }
  for (CostOfGoods &cost : costs)
    if (cost.costAccount.empty()) cost.costAccount = Settings<SalesAccBlock>().CostAcc;
  return costs;
}
