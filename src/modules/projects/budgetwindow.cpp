// Typing the budget of a project. Rows take the list price of their item and person; a sum that is typed sets the discount.
#include "classes/projects.h"
#include "core/services.h"
#include "ledger/money/amounts.h"
#include "modules/projects/budgets.h"
#include "modules/projects/door.h"
#include "modules/projects/prices.h"
#include "registers/ItemVc.h"
#include "registers/ProjectVc.h"
#include "windows/records/fields.h"

namespace {

void ShowSums(Window window, ProjBudgetVc &budget, int = 0) {
  SumRows(budget);
  InvalidateWindowRecord(window);
}

void TakeProject(ProjBudgetVc &budget) {
  const auto project = Find<ProjectVc>(budget.PRCode);
  if (!project) return desktop->machine.beep();
  budget.ProjName = project->Name;
}

void TakeItem(const ProjBudgetVc &budget, BudgetRow &row) {
  const auto item = Find<ItemVc>(row.ArtCode);
  if (!item) return desktop->machine.beep();
  row.ItemType = item->ItemType;
  row.DefaultMode = IsHours(row) ? budget.TimeRateMode : budget.OtherRateMode;
}

// A fixed price is in the currency of the customer.
void TakePrice(const ProjBudgetVc &budget, BudgetRow &row) {
  const WorkPrice found = GetListPrice(budget.PRCode, row.ArtCode, row.EMCode);
  const Str<5> currency = IsFixedPrice(budget, row) ? CurrencyOfProject(budget.PRCode) : Str<5>();
  row.Price = currency.empty() ? found.price : DivideByRate(found.price, GetExchangeRate(currency, Today()));
  row.Discount = found.discount;
}

void DeriveDiscount(BudgetRow &row) {
  if (row.Sum.isBlank() || row.Price.isZero() || row.Qty.isZero()) return;
  row.Discount = M4ValRound((row.Price - row.Sum / row.Qty) * 100 / row.Price, 1);
}

void CellStored(const ProjBudgetVc &budget, BudgetRow &row, FieldRef cell) {
  const bool isItem = cell == &BudgetRow::ArtCode, isPerson = cell == &BudgetRow::EMCode;
  if (isItem) TakeItem(budget, row);
  if (isPerson || (isItem && row.Price.isZero())) TakePrice(budget, row);
  if (isItem || isPerson || cell == &BudgetRow::Qty || cell == &BudgetRow::Price || cell == &BudgetRow::Discount)
    row.Sum = M4ValMulDivDisc2(row.Qty, row.Price, {}, row.Discount);
  if (cell == &BudgetRow::Sum) DeriveDiscount(row);
}

void FieldStored(Window window, ProjBudgetVc &budget, FieldRef field, bool changed) {
  if (!changed) return;
  if (field == &ProjBudgetVc::PRCode) TakeProject(budget);
  if (field.isCell()) CellStored(budget, RowsOf(budget)[field.row], field);
  ShowSums(window, budget);
}

} // namespace

std::span<const WindowRules> ProjectBudgetWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ProjBudgetVc>{.windowClass = ProjBudgetClass, .fieldStored = FieldStored, .rowsChanged = ShowSums},
  };
  return rules;
}
