// Makes the time and cost budgets of a project from a quotation. Each offered item gets a budget, with the offered
// quantity in its first row. The budgets are in home currency and without VAT, even if the quotation is not. The user
// starts the job in the quotation window.
#include "classes/maintenances.h"
#include "classes/orders.h"
#include "database/records/ranges.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/vat.h"
#include "messages/Projects.h"
#include "modules/projects/door.h"
#include "registers/ItemVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "windows/jobs/jobs.h"
#include "windows/records/fields.h"

#include <map>

namespace {

// An empty range means that no item is chosen. In most other settings it means all items.
bool IsNamed(std::string_view code, std::string_view range) { return !range.empty() && IsInRange(code, range); }

bool IsCost(const RcVc &spec, const Str<20> &item) {
  const Str<5> group = Find<ItemVc>(item)->Group;
  const bool isTime = IsNamed(item, spec.SelText1) || IsNamed(group, spec.SelText3);
  return !isTime && (IsNamed(item, spec.SelText2) || IsNamed(group, spec.SelText4));
}

void AddFirstRow(TimeBudgetVc &budget, const m4val &price, bool) {
  const m4val none = m4val::blank();
  AddRow(budget, {.RegQty = none,
                  .NoInvQty = none,
                  .Surcharge = none,
                  .InvQty = none,
                  .UnitPrice = price,
                  .Spare = none,
                  .CostVal = none});
}

void AddFirstRow(CostBudgetVc &budget, const m4val &price, bool isNew) {
  const m4val none = m4val::blank();
  const auto item = Find<ItemVc>(budget.ArtCode);
  AddRow(budget, {.RegQty = none,
                  .UnitPrice = price,
                  .Spare = none,
                  .MarkupPct = item && !isNew ? item->MarkupPct : none,
                  .RegSum = none,
                  .NoInvSum = none});
}

// If the budget exists already, only its quantity is changed.
template <class T> int StoreBudget(const ProjectVc &project, const QTVc &quotation, const QTVc::Row &offered) {
  Record<T> budget = Find<T>(project.Code, offered.ArtCode);
  if (!budget) {
    budget = NewRecord<T>();
    budget->PRCode = project.Code;
    budget->ProjName = project.Name;
    budget->ArtCode = offered.ArtCode;
    budget->Comment = offered.Spec;
    budget->DiscountPct = offered.vRebate;
  }
  const m4val ofUnits =
      AmountLessVat(offered.VATCode, MultiplyByRate(offered.Price, quotation.ExchRate), quotation.InclVAT);
  const m4val price = offered.PriceUnit.isZero() ? ofUnits : ofUnits / offered.PriceUnit;
  if (budget.rows().empty()) AddFirstRow(*budget, price, !budget);
  budget.rows()[0].BudgetQty = offered.Quant;
  SumRows(*budget);
  return budget ? UpdateRecord(budget) : InsertRecord(budget);
}

// The first row of each item, with the total quantity of all rows with that item.
std::map<std::string, QTVc::Row> RowsByItem(const QTVc &quotation) {
  std::map<std::string, QTVc::Row> items;
  for (const QTVc::Row &row : RowsOf(quotation)) {
    if (row.ArtCode.empty()) continue;
    const auto [first, isFirst] = items.try_emplace(row.ArtCode.str(), row);
    if (!isFirst) first->second.Quant += row.Quant;
  }
  return items;
}

void BudgetFromQuotation(const RcVc &spec) {
  const auto quotation = Find<QTVc>(TextToInt(spec.SelCode1));
  const auto project = Find<ProjectVc>(spec.SelCode2.view());
  if (!quotation || !project) return;
  const DbUpdate together;
  for (const auto &[item, row] : RowsByItem(*quotation))
    IsCost(spec, row.ArtCode) ? StoreBudget<CostBudgetVc>(*project, *quotation, row)
                              : StoreBudget<TimeBudgetVc>(*project, *quotation, row);
}

// ---- the window of the job ------------------------------------------------------------------------------------------

void TakeQuotation(Window window, RcVc &spec) {
  const Window owner = WindowOwner(window);
  if (WindowClassOf(owner) != QuotationClass) return;
  spec.SelCode1 = IntToText(Shown<QTVc>(owner).SerNr);
  spec.SelCode2 = Shown<QTVc>(owner).PRCode;
}

bool Start(Window window, RcVc &spec) {
  if (Exists<ProjectVc>(spec.SelCode2.view())) return StartBatchJob(window, BatchJob::budgetFromQuotation);
  ShowLangMessage(msg::ProjectMissing);
  FocusField(window, FieldNumber(window, &RcVc::SelCode2));
  return false;
}

} // namespace

std::span<const Run> ProjectBatchJobs() {
  static const Run runs[] = {{BatchJob::budgetFromQuotation, BudgetFromQuotation}};
  return runs;
}

std::span<const WindowRules> QuotationBudgetWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<RcVc>{.windowClass = JobProjBudgetClass, .beforeDefaultAction = Start, .afterOpen = TakeQuotation},
  };
  return rules;
}
