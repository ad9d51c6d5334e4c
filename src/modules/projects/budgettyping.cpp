// What follows when the budget of a project is typed. Rows take the list price of their item and person; a sum that is
// typed sets the discount.
#include "ledger/money/amounts.h"
#include "modules/projects/budgets.h"
#include "modules/projects/prices.h"

namespace {

// A fixed price is in the currency of the customer.
WorkPrice ListPriceOf(const ProjBudgetVc &budget, const BudgetRow &row) {
  WorkPrice found = GetListPrice(budget.PRCode, row.ArtCode, row.EMCode);
  const Str<5> currency = IsFixedPrice(budget, row) ? CurrencyOfProject(budget.PRCode) : Str<5>();
  if (!currency.empty()) found.price = DivideByRate(found.price, GetExchangeRate(currency, Today()));
  return found;
}

void TakePrice(const ProjBudgetVc &budget, BudgetRow &row) {
  const auto [price, discount] = ListPriceOf(budget, row);
  row.Price = price;
  row.Discount = discount;
}

m4val SumOf(const BudgetRow &row) { return M4ValMulDivDisc2(row.Qty, row.Price, {}, row.Discount); }

// What has become a fixed price, or is none any more, may now be in another currency. A price or sum that somebody has
// typed is meant as it stands.
void ModeTyped(ProjBudgetVc &budget, const ProjBudgetVc &before, int place) {
  BudgetRow &row = RowsOf(budget)[place];
  const BudgetRow &old = RowsOf(before)[place];
  if (IsFixedPrice(budget, row) == IsFixedPrice(before, old)) return;
  const auto [price, discount] = ListPriceOf(before, old);
  if (row.Price != price || row.Discount != discount || row.Sum != SumOf(row)) return;
  TakePrice(budget, row);
  row.Sum = SumOf(row);
}

void TakeItem(const ProjBudgetVc &budget, BudgetRow &row) {
  const auto item = Find<ItemVc>(row.ArtCode);
  if (!item) return;
  row.ItemType = item->ItemType;
  row.DefaultMode = IsHours(row) ? budget.TimeRateMode : budget.OtherRateMode;
}

void DeriveDiscount(BudgetRow &row) {
  if (row.Sum.isBlank() || row.Price.isZero() || row.Qty.isZero() || row.Sum == SumOf(row)) return;
  row.Discount = M4ValRound((row.Price - row.Sum / row.Qty) * 100 / row.Price, 1);
}

void CellTyped(const ProjBudgetVc &budget, BudgetRow &row, FieldRef cell) {
  const bool isItem = cell == &BudgetRow::ArtCode, isPerson = cell == &BudgetRow::EMCode;
  if (cell == &BudgetRow::Sum) return DeriveDiscount(row);
  if (isItem) TakeItem(budget, row);
  if (isPerson || (isItem && row.Price.isZero())) TakePrice(budget, row);
  row.Sum = SumOf(row);
}

} // namespace

void BudgetTyped(ProjBudgetVc &budget, const ProjBudgetVc &before, FieldRef field) {
  if (field == &ProjBudgetVc::PRCode) {
    if (const auto project = Find<ProjectVc>(budget.PRCode)) budget.ProjName = project->Name;
  } else if (field == &BudgetRow::RateMode) {
    ModeTyped(budget, before, field.row);
  } else if (field.isCell()) {
    CellTyped(budget, RowsOf(budget)[field.row], field);
  } else {
    for (int place = 0; place < std::ssize(RowsOf(budget)); place++) ModeTyped(budget, before, place);
  }
}
