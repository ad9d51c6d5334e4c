#include "modules/projects/budgets.h"

#include "ledger/money/amounts.h"
#include "ledger/records/deleting.h"
#include "messages/Projects.h"
#include "messages/Stock.h"
#include "modules/projects/door.h"
#include "modules/projects/prices.h"
#include "registers/ItemVc.h"
#include "registers/ProjectVc.h"
#include "values/BudgetPriceMode.h"

namespace {

bool IsFixedByDefault(const ProjBudgetVc &budget, bool hours) {
  return (hours ? budget.TimeRateMode : budget.OtherRateMode) == BudgetPriceMode::fixedPrice;
}

int ValidateProjectBudget(ProjBudgetVc &budget, const ProjBudgetVc *, Occasion) {
  if (!Exists<ProjectVc>(budget.PRCode)) return SetFieldError(msg::ProjectMissing, &ProjBudgetVc::PRCode);
  for (int place = 0; place < std::ssize(RowsOf(budget)); place++) {
    BudgetRow &row = RowsOf(budget)[place];
    if (const int fault = FaultOfWorkItem(row.ArtCode))
      return SetCellError<ProjBudgetVc>(fault, place, &BudgetRow::ArtCode);
    row.ItemType = Find<ItemVc>(row.ArtCode)->ItemType;
  }
  SumRows(budget);
  return 0;
}

// The fixed prices of a copied budget are not invoiced yet.
void CopyBudget(ProjBudgetVc &budget) {
  for (BudgetRow &row : RowsOf(budget)) row.RowInvNr = NotInvoiced;
}

// A budget with invoiced fixed prices may not be deleted: if the user entered the budget again, these prices would be
// invoiced twice.
bool MayDeleteBudget(const ProjBudgetVc &budget, bool show) {
  const bool hasBilled = std::ranges::any_of(RowsOf(budget), [](const BudgetRow &row) { return IsInvoiced(row); });
  return MayDeleteUnless(hasBilled && Exists<ProjectVc>(budget.PRCode), show);
}

} // namespace

bool IsFixedPrice(const ProjBudgetVc &budget, const BudgetRow &row) {
  if (row.RateMode == BudgetRowPriceMode::asTheBudgetSays) return IsFixedByDefault(budget, IsHours(row));
  return row.RateMode == BudgetRowPriceMode::fixedPrice;
}

std::optional<int> RowOfWork(const ProjBudgetVc &budget, const ProjTransVc &work) {
  for (int place = 0; place < std::ssize(RowsOf(budget)); place++)
    if (const BudgetRow &row = RowsOf(budget)[place]; IsFor(row, work) && !IsLeftOut(row)) return place;
  return {};
}

bool IsCoveredByFixedPrice(const ProjBudgetVc &budget, const ProjTransVc &work) {
  const auto place = RowOfWork(budget, work);
  return place ? IsFixedPrice(budget, RowsOf(budget)[*place]) : IsFixedByDefault(budget, IsHours(work));
}

// Returns the invoice that has billed the fixed price for this work, or NotInvoiced.
std::int32_t InvoiceOfFixedPrice(const ProjBudgetVc &budget, const ProjTransVc &work) {
  if (!IsCoveredByFixedPrice(budget, work)) return NotInvoiced;
  if (const auto place = RowOfWork(budget, work)) {
    const BudgetRow &row = RowsOf(budget)[*place];
    return IsInvoiced(row) ? row.RowInvNr : NotInvoiced;
  }
  // The budget has no row for this work, so it is paid for by the fixed prices of the other rows. If one of them was
  // invoiced, the work counts as invoiced, too.
  std::int32_t invoice = NotInvoiced;
  for (const BudgetRow &row : RowsOf(budget))
    if (IsHours(row) == IsHours(work) && IsFixedPrice(budget, row) && IsInvoiced(row)) invoice = row.RowInvNr;
  return invoice;
}

tLongDate MilestoneOf(const ProjBudgetVc &budget, const ProjTransVc &work) {
  tLongDate day;
  for (const BudgetRow &row : RowsOf(budget))
    if (IsHours(work) ? IsFor(row, work) : row.ArtCode == work.ArtCode) day = row.MilestoneDate;
  return day;
}

Record<ProjBudgetVc> BudgetAtHome(std::string_view code) {
  auto budget = Find<ProjBudgetVc>(code);
  const Str<5> currency = CurrencyOfProject(code);
  if (currency.empty()) return budget;
  for (BudgetRow &row : budget.rows()) {
    if (!IsFixedPrice(*budget, row)) continue;
    const auto invoice = IsInvoiced(row) ? Find<InvoiceVc>(row.RowInvNr) : Record<InvoiceVc>();
    // The customer of the project may have changed after this invoice. If the new customer has another currency,
    // today's exchange rate is used instead of the invoice's.
    const bool hasItsRate = invoice && invoice->CurncyCode == currency;
    row.Sum = MultiplyByRate(row.Sum, hasItsRate ? invoice->ExchRate : GetExchangeRate(currency, Today()));
  }
  return budget;
}

UnusedBudget::UnusedBudget(const ProjBudgetVc &budget) {
  std::ranges::remove_copy_if(RowsOf(budget), std::back_inserter(rows_), IsLeftOut);
}

m4val UnusedBudget::take(std::string_view item, std::string_view person) {
  m4val sum = m4val::blank();
  for (const std::string_view who : {person, std::string_view()}) {
    const auto isNamed = [&](const BudgetRow &row) { return row.ArtCode == item && row.EMCode == who; };
    for (const BudgetRow &row : rows_)
      if (isNamed(row)) sum += row.Sum;
    if (std::erase_if(rows_, isNamed)) break;
  }
  return sum;
}

m4val SumOf(const BudgetRow &row) {
  return row.Qty.isBlank() ? m4val::blank() : M4ValMulDivDisc2(row.Qty, row.Price, {}, row.Discount);
}

void SumRows(ProjBudgetVc &budget) {
  budget.TimeSum = budget.OtherSum = m4val::blank();
  for (const BudgetRow &row : RowsOf(budget)) (IsHours(row) ? budget.TimeSum : budget.OtherSum) += row.Sum;
}

int FaultOfWorkItem(std::string_view code) {
  const auto item = Find<ItemVc>(code);
  if (!item) return msg::ItemMissing;
  if (item->ItemType == ItemKind::madeOfComponents) return msg::ItemTypeNotAllowed;
  return item->ItemType == ItemKind::stocked ? msg::StockedItemNotAllowed : 0;
}

std::span<const RegisterRules> ProjectBudgetRules() {
  static const RegisterRules rules[] = {
      Rules<ProjBudgetVc>{
          .validate = ValidateProjectBudget,
          .mayDelete = MayDeleteBudget,
          .resetDuplicate = CopyBudget,
      },
      BudgetTyping(),
  };
  return rules;
}
