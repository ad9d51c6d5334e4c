#include "ledger/stock/shippable.h"

#include "database/records/records.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/recipes.h"
#include "values/ItemKind.h"

m4val ShippableQuantities::next(std::string_view code, const m4val &wanted) {
  const auto item = Find<ItemVc>(code);
  if (!item) return m4val::blank();
  if (item->ItemType == ItemKind::madeOfComponents && !item->Recipe.empty()) return ofComponents(*item, wanted);
  return take(item->Code, wanted);
}

// The component whose stock is enough for the fewest units decides how many can be shipped.
m4val ShippableQuantities::ofComponents(const ItemVc &item, const m4val &wanted) {
  const auto recipe = Find<RecipeVc>(item.Recipe);
  const m4val yield = YieldOf(*recipe, item.Code);
  const m4val productions = yield.isZero() ? wanted : wanted / yield;

  m4val least = m4val::blank();
  for (const RecipeVc::Row &row : recipe.rows()) {
    if (row.ItemCode == item.Code || row.UseQty.isZero()) continue;
    const m4val enoughFor = WholeUnits(take(row.ItemCode, productions * row.UseQty) / row.UseQty);
    least = least.isBlank() ? enoughFor : M4ValMin(least, enoughFor);
  }
  return least;
}

m4val ShippableQuantities::take(std::string_view item, const m4val &quantity) {
  const ItemStatusVc stock = GetStockLevel(item);
  m4val &taken = taken_[std::string(item)];
  const m4val left = stock.InStock - stock.Reserved - taken;
  taken += quantity;
  return left;
}
