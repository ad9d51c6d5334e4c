#include "ledger/businesscalls.h"

#include "database/records/records.h"
#include "ledger/quantities.h"
#include "ledger/recipes.h"
#include "ledger/totals.h"
#include "ledger/vat.h"
#include "registers/ItemVc.h"
#include "registers/PercentRuleVc.h"
#include "registers/UserVc.h"
#include "values/ItemKind.h"

#include <algorithm>

namespace {

// The component that runs out first decides. Reserved are those that cannot be made of what is free.
ItemAmounts AmountsOfComponents(std::span<const Component> components, std::string_view location) {
  m4val inStock = m4val::blank(), free = m4val::blank();
  const auto lower = [](m4val &least, const m4val &units) { least = least.isBlank() ? units : std::min(least, units); };
  for (const Component &component : components) {
    if (!IsKeptInStock(component.item)) continue;
    const ItemStatusVc level = GetStockLevel(component.item, location);
    lower(inStock, WholeUnits(level.InStock / component.quantity));
    lower(free, WholeUnits((level.InStock - level.Reserved) / component.quantity));
  }
  return {.found = true, .inStock = inStock, .reserved = inStock.isBlank() ? inStock : inStock - free};
}

// Every row of the rule that takes in the group adds its share.
m4val PercentFor(const PercentRuleVc &rule, std::string_view group) {
  m4val percent;
  for (const PercentRuleVc::Row &row : RowsOf(rule))
    if (const auto [from, to] = SplitRange(row.Groups); row.Groups.empty() || (from <= group && group <= to))
      percent += row.Percent;
  return percent;
}

template <class T> m4val PriceByRule(void *record, int place) {
  T &document = *static_cast<T *>(record);
  const auto rows = RowsOf(document);
  if (place < 0 || place >= std::ssize(rows)) return m4val::blank();
  const Str<5> code = Find<ItemVc>(rows[place].ArtCode)->PriceRule;
  const auto rule = code.empty() ? Record<PercentRuleVc>() : Find<PercentRuleVc>(code);
  if (!rule) return m4val::blank();
  m4val price;
  for (const auto &row : rows) {
    if (&row == &rows[place] || row.RowKind != SalesRow::item) continue;
    if (const auto item = Find<ItemVc>(row.ArtCode))
      price += M4ValDiv100(AmountLessVat(row.VATCode, row.Sum, document.InclVAT) * PercentFor(*rule, item->Group));
  }
  return rows[place].Price = M4ValRound(price, 2);
}

} // namespace

ItemAmounts GetItemAmounts(std::string_view code, std::string_view location, std::string_view recipe) {
  const auto item = Find<ItemVc>(code);
  if (!item) return {};
  if (item->ItemType == ItemKind::madeOfComponents && !recipe.empty())
    return AmountsOfComponents(ComponentsOf(code, recipe, 1), location);
  const ItemStatusVc level = GetStockLevel(code, location);
  return {true, level.InStock, level.Reserved, level.OnPurchase};
}

void SetShipmentCosts(ShipVc &shipment) {
  for (ShipVc::Row &row : RowsOf(shipment)) {
    row.InStock = m4val::blank();
    row.Qty = row.ToShipQty;
    if (Find<ItemVc>(row.ItemCode)->ItemType != ItemKind::stocked) continue;
    row.InStock = GetStockLevel(row.ItemCode, StockLocation(row.Location, shipment.Location)).InStock;
    row.Qty = std::max(std::min(row.ToShipQty, row.InStock), m4val());
  }
}

str255 UserNameOf(std::string_view user) { return str255(Find<UserVc>(user)->UserName); }

m4val ApplyRowPercentageRule(Register number, void *document, int row) {
  switch (number) {
  case InvoiceVc::number: return PriceByRule<InvoiceVc>(document, row);
  case OrderVc::number: return PriceByRule<OrderVc>(document, row);
  case QTVc::number: return PriceByRule<QTVc>(document, row);
  case ContractVc::number: return PriceByRule<ContractVc>(document, row);
  default: return m4val::blank();
  }
}
