// What the goods on an invoice have cost the company. Items with a recipe cost what their components do.
#include "blocks/CostAccBlock.h"
#include "blocks/SalesAccBlock.h"
#include "database/records/records.h"
#include "ledger/money/amounts.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/recipes.h"
#include "ledger/stock/stockcost.h"
#include "modules/sales/invoices.h"
#include "registers/ItemGroupVc.h"
#include "registers/ShipVc.h"
#include "values/PostedCost.h"

namespace {

using Row = InvoiceVc::Row;

m4val PerUnit(const m4val &price, const m4val &units) { return units.isZero() ? price : price / units; }

// Of the item, or else what the row sells it for: in home currency and without VAT.
m4val BasePrice(const InvoiceVc &invoice, const Row &row, const ItemVc &item) {
  if (!item.Price.isZero()) return PerUnit(item.Price, item.PriceQty);
  const m4val price = AmountLessVat(row.VATCode, MultiplyByRate(row.Price, invoice.ExchRate), invoice.InclVAT);
  return PerUnit(price, row.PriceUnit);
}

m4val UnitCost(const InvoiceVc &invoice, const Row &row, const ItemVc &item, const ItemGroupVc &group) {
  switch (group.CostMode) {
  case PostedCost::costPrice:
    return ComponentsOf(item.Code, row.Recipe, 1).empty() ? item.CostPrice + item.ExtraCost : RecipeCost(row.Recipe);
  case PostedCost::percentageOfBasePrice:
    return M4ValDiv100((BasePrice(invoice, row, item) + item.ExtraCost) * group.CostPct);
  case PostedCost::costOfTheRow: return PerUnit(row.RowCost, row.PriceUnit);
  case PostedCost::stockValue: return row.FIFOCost;
  default: return 0;
  }
}

// The accounts that a shipment has used for the item.
CostOfGoods OnAccountsOfShipments(std::string_view item, const m4val &amount) {
  const auto &settings = Settings<SalesAccBlock>();
  Record<ItemGroupVc> group;
  if (Settings<CostAccBlock>().AccountsFromItemGroup) group = Find<ItemGroupVc>(Find<ItemVc>(item)->Group);
  return {group->CostAcc.empty() ? settings.CostAcc : group->CostAcc,
          group->StockAcc.empty() ? settings.StockAcc : group->StockAcc, M4ValRound(amount, 2)};
}

} // namespace

void SetRowCosts(InvoiceVc &invoice) {
  IssueCosts costs;
  for (Row &row : RowsOf(invoice)) {
    if (row.RowKind != SalesRow::item || row.OrdRow != -1) continue;
    row.FIFOCost = m4val::blank();
    if (row.Quant.isZero()) continue;
    std::vector<Component> goods = ComponentsOf(row.ArtCode, row.Recipe, row.Quant);
    if (goods.empty()) goods.push_back({row.ArtCode, {}, row.Quant});
    for (const Component &part : goods) {
      m4val cost = costs.cost(part.item, invoice.Location, part.quantity);
      if (cost.isBlank() && IsCreditNote(invoice)) // it was sold out
        cost = ValueOfReturn(part.item, invoice.Location, part.quantity);
      if (!cost.isBlank()) row.FIFOCost += cost / row.Quant;
    }
  }
}

CostOfGoods CostOfRow(const InvoiceVc &invoice, const Row &row, const ItemVc &item) {
  const auto group = Find<ItemGroupVc>(item.Group);
  // Without a group nobody has chosen. What goods receipts have put on the stock account must leave it all the same.
  if (!group && IsPosted(SourceType::goodsReceipt, invoice.TransDate))
    return OnAccountsOfShipments(item.Code, row.FIFOCost * row.Quant);
  return {group->CostAcc, group->StockAcc, M4ValRound(UnitCost(invoice, row, item, *group) * row.Quant, 2)};
}

// What was shipped first comes back first.
std::optional<std::vector<CostOfGoods>> CostAsShipped(const InvoiceVc &creditNote, std::int32_t order) {
  std::vector<ShipVc::Row> shipped;
  for (auto &shipment : Walk(ShipVc::By::OrderKey, order))
    if (shipment->OKFlag) std::ranges::copy(shipment.rows(), std::back_inserter(shipped));

  std::vector<CostOfGoods> costs;
  for (const Row &row : RowsOf(creditNote)) {
    if (row.RowKind != SalesRow::item || row.ArtCode.empty()) continue;
    m4val left = row.Quant, cost;
    for (ShipVc::Row &lot : shipped) {
      const m4val part = M4ValMin(left, lot.Qty);
      if (lot.ItemCode != row.ArtCode || part <= 0) continue;
      cost += part * lot.UnitCost;
      lot.Qty -= part;
      left -= part;
    }
    if (left > 0) return std::nullopt;
    costs.push_back(OnAccountsOfShipments(row.ArtCode, cost));
  }
  return costs;
}
