#include "ledger/stock/recipes.h"

#include "database/records/records.h"
#include "values/ItemKind.h"

std::vector<Component> ComponentsOf(std::string_view item, std::string_view recipe, const m4val &quantity) {
  if (recipe.empty() || !Exists<ItemVc>(item)) return {};
  const auto found = Find<RecipeVc>(recipe);
  std::vector<Component> components;
  for (const RecipeVc::Row &row : found.rows())
    if (row.UseQty > 0) components.push_back({row.ItemCode, row.Spec, quantity * row.UseQty});
  return components;
}

Str<20> RecipeOfSale(const ItemVc &item) {
  return item.ItemType == ItemKind::madeOfComponents ? item.Recipe : Str<20>();
}

m4val RecipeCost(std::string_view recipe) {
  m4val cost = m4val::blank();
  const auto found = Find<RecipeVc>(recipe);
  for (const RecipeVc::Row &row : found.rows())
    if (row.UseQty > 0)
      if (const auto item = Find<ItemVc>(row.ItemCode)) cost += (item->CostPrice + item->ExtraCost) * row.UseQty;
  return cost;
}

m4val YieldOf(const RecipeVc &recipe, std::string_view item) {
  m4val yield;
  for (const RecipeVc::Row &row : RowsOf(recipe))
    if (row.ItemCode == item) yield += row.MakeQty;
  return yield;
}

m4val WholeUnits(const m4val &quantity) {
  const m4val nearest = M4ValRound(quantity, 0);
  return nearest > quantity ? nearest - 1 : nearest;
}
