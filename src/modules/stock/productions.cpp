#include "modules/stock/productions.h"

#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "ledger/stock/stockcost.h"
#include "messages/Common.h"
#include "messages/Stock.h"
#include "modules/stock/door.h"
#include "modules/stock/goodscheck.h"
#include "registers/ItemVc.h"
#include "registers/RecipeVc.h"
#include "values/ItemKind.h"
#include "values/SerialMode.h"

#include <algorithm>

namespace {

using Row = ProdVc::Row;

// In the window the recipe brings its rows, and the quantity begins with 1.
void Complete(ProdVc &production, bool isNew) {
  const m4val quantity = production.ProdQty;
  if (isNew && RowsOf(production).empty()) LoadRecipeRows(production);
  if (!quantity.isBlank()) production.ProdQty = quantity;
  if (production.ProdQty.isBlank()) production.ProdQty = 1;
}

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

void ShowStatus(ProdVc &production) { production.Status = production.OKFlag ? TickInLists : 0; }

// ---- costs ----------------------------------------------------------------------------------------------------------

// All that goes in is the cost of what comes out. Between several things that come out only the user can divide it.
void WorkOutCosts(ProdVc &production) {
  const auto rows = RowsOf(production);
  const auto isMade = [](const Row &row) { return !row.MakeQty.isZero(); };
  if (std::ranges::count_if(rows, isMade) != 1 || production.ProdQty.isZero()) return;
  IssueCosts costs;
  m4val total, extra;
  for (Row &row : rows) {
    if (row.UseQty.isZero()) continue;
    const m4val need = row.UseQty * production.ProdQty;
    const m4val cost = costs.cost(row.ItemCode, production.Location, need);
    row.UnitCost = cost.isBlank() ? cost : cost / need;
    total += cost;
    extra += row.ExtraCost;
  }
  Row &made = *std::ranges::find_if(rows, isMade);
  made.UnitCost = (total / production.ProdQty + extra) / made.MakeQty;
}

// Goods that nobody has priced would come in for nothing, and what went into them would be lost from the stock's value.
void PriceUnpriced(ProdVc &production) {
  const auto isUnpriced = [](const Row &row) { return !row.MakeQty.isZero() && row.UnitCost.isZero(); };
  if (std::ranges::any_of(RowsOf(production), isUnpriced)) WorkOutCosts(production);
}

void EnterImported(ProdVc &production) {
  ShowStatus(production);
  if (restoringBackup || Exists<ProdVc>(production.SerNr)) return;
  Complete(production, true);
  if (production.OKFlag) PriceUnpriced(production);
}

// ---- the check ------------------------------------------------------------------------------------------------------

// What consists of other items is never in stock itself.
int CheckItems(const ProdVc &production) {
  const auto rows = RowsOf(production);
  for (int place = 0; place < std::ssize(rows); place++) {
    if (rows[place].ItemCode.empty()) continue;
    const auto item = Find<ItemVc>(rows[place].ItemCode);
    if (!item) return SetCellError<ProdVc>(msg::UnknownCode, place, &Row::ItemCode, rows[place].ItemCode);
    if (item->ItemType == ItemKind::madeOfComponents)
      return SetCellError<ProdVc>(msg::ItemTypeNotAllowed, place, &Row::ItemCode);
  }
  return 0;
}

// The goods move by the rules of all quantities (ledger/stock/quantities.h).
int ValidateProduction(ProdVc &production, const ProdVc *stored, Occasion) {
  if (stored && stored->OKFlag) return 0;
  Complete(production, !stored);
  if (const int error = CheckNumberAndDate(production, stored)) return error;
  if (const int error = CheckNamedLocation(production)) return error;
  if (const int error = CheckItems(production)) return error;
  if (!production.OKFlag) return 0;
  const auto moves = MovesOf(production);
  if (moves.empty()) return SetFieldError(msg::EnterValue, &ProdVc::ProdQty); // it would be final, and make nothing
  if (const int error = CheckSerialNumbers<ProdVc>(moves)) return error;
  if (const int error = CheckStock<ProdVc>(moves, &Row::UseQty)) return error;
  const bool lacksLocation = production.Location.empty() && Settings<StockBlock>().LocationRequired;
  if (lacksLocation) return SetFieldError(msg::EnterValue, &ProdVc::Location);
  PriceUnpriced(production);
  return 0;
}

} // namespace

bool LoadRecipeRows(ProdVc &production) {
  const auto recipe = Find<RecipeVc>(production.Recipe);
  if (!recipe) return false;
  FreeRecordRows(ProdVc::number, &production);
  production.RecipeName = recipe->Name;
  if (!recipe->ProdQty.isZero()) production.ProdQty = recipe->ProdQty;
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
          .validate = ValidateProduction,
          .beforeInsert = ShowStatus,
          .approvals = {{&ProdVc::OKFlag}},
          .beforeUpdate = [](ProdVc &production, const ProdVc &, Recid) { ShowStatus(production); },
          .mayDelete = MayDeleteUnapproved<ProdVc, msg::ApprovedOrOfOrder>,
          .defaults = BeginProduction,
          .resetDuplicate = CopyProduction,
          .prepareImport = EnterImported,
      },
  };
  return rules;
}

std::span<const RecordWork> ProductionWorks() {
  static const RecordWork works[] = {{CreateFrom::productionCosts, WorkOutCosts}};
  return works;
}
