// Rules for recipes: which items may be components, and what is filled in when the user types a component.
#include "database/records/rules.h"
#include "ledger/money/rowsums.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "registers/ItemVc.h"
#include "registers/RecipeVc.h"
#include "values/ItemKind.h"

namespace {

using Row = RecipeVc::Row;

void TakeItem(Row &row) {
  if (const auto item = Find<ItemVc>(row.ItemCode)) row.Spec = item->Name, row.UnitCost = item->CostPrice;
}

void RecipeTyped(RecipeVc &recipe, const RecipeVc &, FieldRef field) {
  if (field == &Row::ItemCode) TakeItem(RowsOf(recipe)[field.row]);
}

// Refuses components that are made of components themselves: they are never in stock, and a sale takes only the direct
// components out of the stock.
int ValidateRecipe(RecipeVc &recipe, const RecipeVc *, Occasion) {
  SumRows(recipe);
  const auto rows = RowsOf(recipe);
  for (int place = 0; place < std::ssize(rows); place++) {
    const auto item = Find<ItemVc>(rows[place].ItemCode);
    // Whether this row is the product of the recipe, and not a component.
    const bool isYield = item->Recipe == recipe.Code && rows[place].UseQty.isZero();
    if (item->ItemType == ItemKind::madeOfComponents && !isYield)
      return SetCellError<RecipeVc>(msg::ItemTypeNotAllowed, place, &Row::ItemCode);
  }
  return 0;
}

} // namespace

std::span<const RegisterRules> RecipeRules() {
  static const RegisterRules rules[] = {Rules<RecipeVc>{
      .validate = ValidateRecipe,
      .typed = RecipeTyped,
      .typedFields = {&Row::ItemCode, &Row::UseQty, &Row::MakeQty, &Row::UnitCost, &Row::ExtraCost},
      .sumUp = SumRows,
  }};
  return rules;
}
