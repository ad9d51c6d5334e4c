// If an item is made of components, its rows in orders, deliveries, stock issues and invoices get its recipe, no matter
// whether a user, a job or an import has written them. Without the recipe, the item itself would be taken from the
// stock, where it never was.
#include "database/records/rules.h"
#include "ledger/door.h"
#include "ledger/money/totals.h" // SalesRow
#include "ledger/stock/recipes.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"
#include "registers/StockOutVc.h"

#include <algorithm>

namespace {

template <class Row> const Str<20> &ItemOf(const Row &row) {
  if constexpr (requires { row.ArtCode; })
    return row.ArtCode;
  else
    return row.ItemCode;
}

template <class Row> bool LacksRecipe(const Row &row) {
  if constexpr (requires { row.RowKind; })
    if (row.RowKind != SalesRow::item) return false;
  return row.Recipe.empty() && !ItemOf(row).empty();
}

// Gives rows without a recipe the recipe of their item. Rows that were already stored without one stay as they are:
// they have reserved or moved the finished item, and not its components.
template <class T> void TakeRecipes(T &document, const T *stored = nullptr) {
  std::vector<Str<20>> before;
  if (stored)
    for (const auto &row : RowsOf(*stored))
      if (LacksRecipe(row)) before.push_back(ItemOf(row));
  for (auto &row : RowsOf(document)) {
    if (!LacksRecipe(row)) continue;
    const auto same = std::ranges::find(before, ItemOf(row));
    if (same == before.end())
      row.Recipe = RecipeOfSale(*Find<ItemVc>(ItemOf(row)));
    else
      before.erase(same);
  }
}

// Gives the rows of an imported document their recipes.
template <class T> void TakeImportedRecipes(T &document) {
  // When another program sends an order or invoice, its item codes are entered as if a user typed them. This has
  // already filled in the recipes.
  if (sentByOthers && requires { T::Row::ArtCode; }) return;
  const auto stored = Find<T>(document.SerNr);
  TakeRecipes(document, stored ? &*stored : nullptr);
}

template <class T> Rules<T> TakenRecipeRules() {
  return {
      .validate =
          [](T &document, const T *stored, Occasion) {
            TakeRecipes(document, stored);
            return 0;
          },
      .beforeInsert = [](T &document) { TakeRecipes(document); }, // needed for jobs, which do not run `validate`
      .completeImport = TakeImportedRecipes,
  };
}

} // namespace

std::span<const RegisterRules> RowRecipeRules() {
  static const RegisterRules rules[] = {TakenRecipeRules<OrderVc>(), TakenRecipeRules<ShipVc>(),
                                        TakenRecipeRules<StockOutVc>(), TakenRecipeRules<InvoiceVc>()};
  return rules;
}
