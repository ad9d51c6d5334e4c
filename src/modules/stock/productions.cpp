// Productions.
#include "modules/stock/productions.h"

#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/stock/door.h"
#include "registers/ItemVc.h"
#include "registers/RecipeVc.h"
#include "values/SerialMode.h"

namespace {

void BeginProduction(ProdVc &production) {
  production.TransDate = Today();
  production.ProdQty = 1;
  TakeNumberAway(production);
}

void CopyProduction(ProdVc &production) {
  production.OKFlag = production.Status = 0;
  TakeNumberAway(production);
}

// Of the two quantities one is blank: a row is consumed or produced.
void AddUnits(ProdVc &production, const RecipeVc::Row &from, const ItemVc &item) {
  ProdVc::Row unit{
      .ItemCode = from.ItemCode, .Spec = from.Spec, .UnitCost = item.CostPrice, .ExtraCost = item.ExtraCost};
  unit.UseQty = 1, unit.MakeQty = m4val::blank();
  for (int units = M4ValToInt(from.UseQty); units-- > 0;) AddRow(production, unit);
  unit.UseQty = m4val::blank(), unit.MakeQty = 1;
  for (int units = M4ValToInt(from.MakeQty); units-- > 0;) AddRow(production, unit);
}

} // namespace

bool LoadRecipeRows(ProdVc &production) {
  FreeRecordRows(ProdVc::number, &production);
  const auto recipe = Find<RecipeVc>(production.Recipe);
  if (!recipe) return false;
  production.RecipeName = recipe->Name;
  production.ProdQty = recipe->ProdQty;
  for (const RecipeVc::Row &row : recipe.rows()) {
    const auto item = Find<ItemVc>(row.ItemCode);
    if (item && item->SerialMode == SerialMode::oneForEachUnit)
      AddUnits(production, row, *item);
    else
      AddRow(production, {.ItemCode = row.ItemCode,
                          .Spec = row.Spec,
                          .UseQty = row.UseQty,
                          .MakeQty = row.MakeQty,
                          .UnitCost = row.UnitCost,
                          .ExtraCost = row.ExtraCost});
  }
  return true;
}

std::span<const RegisterRules> ProductionRules() {
  static const RegisterRules rules[] = {
      Rules<ProdVc>{
          .keep = KeepApproval,
          .mayDelete = MayDeleteUnapproved<ProdVc, msg::ApprovedOrOfOrder>,
          .defaults = BeginProduction,
          .resetDuplicate = CopyProduction,
      },
  };
  return rules;
}
