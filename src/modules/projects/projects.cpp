// Projects, and their time and cost budgets.
#include "messages/Projects.h"
#include "blocks/ProjectSetBlock.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/nextcodes.h"
#include "modules/projects/door.h"
#include "modules/projects/prepayments.h"
#include "modules/projects/work.h"
#include "registers/CostBudgetVc.h"
#include "registers/CustVc.h"
#include "registers/ProjectVc.h"
#include "registers/TimeBudgetVc.h"
#include "registers/UserVc.h"

namespace {

void BeginProject(ProjectVc &project) {
  const auto &settings = Settings<ProjectSetBlock>();
  BlankAmounts(project);
  project.Code = NextFreeCode<ProjectVc>(LastCode<ProjectVc>());
  project.TimeInvMethod = settings.TimeInvMethod;
  project.OtherInvMethod = settings.OtherInvMethod;
  project.TimeSpecFlag = settings.TimeSpecFlag;
  project.OtherSpecFlag = settings.OtherSpecFlag;
  project.ShowCode = project.ShowName = project.ShowRemark = project.ShowLines = 1;
}

// An unknown code clears the name, as the old name belongs to another customer or person.
void ProjectTyped(ProjectVc &project, const ProjectVc &, FieldRef field) {
  if (field == &ProjectVc::CustCode) project.CustName = Find<CustVc>(project.CustCode)->Name;
  if (field == &ProjectVc::PRLeader) project.LeaderName = Find<UserVc>(project.PRLeader)->UserName;
}

// The prepayments of a copied project are not invoiced yet.
void CopyProject(ProjectVc &project) {
  project.PrepaidInvoiced = project.PrepaidDeducted = m4val::blank();
  for (ProjectVc::Row &row : RowsOf(project)) {
    row.PlanInvNr = NotInvoiced;
    row.PlanUser.clear();
  }
}

// Returns the index of the first invoiced plan row that the user has moved or deleted, or -1.
int MovedPlanRow(const ProjectVc &stored, const ProjectVc &project) {
  const auto before = RowsOf(stored), rows = RowsOf(project);
  for (int place = 0; place < std::ssize(before); place++) {
    const ProjectVc::Row &old = before[place];
    if (!IsInvoiced(old)) continue;
    if (place >= std::ssize(rows)) return place;
    const ProjectVc::Row &row = rows[place];
    // Other programs may send a row without its invoice number. It counts as unchanged if its date and amount match.
    if (row.PlanInvNr != old.PlanInvNr && (row.PlanDate != old.PlanDate || AmountOf(row) != AmountOf(old)))
      return place;
  }
  return -1;
}

void KeepProject(const ProjectVc &stored, ProjectVc &project) {
  Keep(stored, project, &ProjectVc::PrepaidInvoiced, &ProjectVc::PrepaidDeducted, &ProjectVc::PrepaidVat,
       &ProjectVc::PrepaidCurncy);
  if (MovedPlanRow(stored, project) >= 0) return; // ValidateProject refuses this change
  for (ProjectVc::Row &row : RowsOf(project)) row.PlanInvNr = NotInvoiced;
  KeepInRows(stored, project, &ProjectVc::Row::PlanInvNr, &ProjectVc::Row::PlanUser);
}

int ValidateProject(ProjectVc &project, const ProjectVc *stored, Occasion) {
  const int moved = stored ? MovedPlanRow(*stored, project) : -1;
  return moved < 0 ? 0 : SetCellError<ProjectVc>(msg::PlanRowIsInvoiced, moved, &ProjectVc::Row::PlanDate);
}

// If the project were deleted, the work on it could never be invoiced.
bool MayDeleteProject(const ProjectVc &project, bool show) {
  const bool hasBudget = Exists<CostBudgetVc>(project.Code) || Exists<TimeBudgetVc>(project.Code);
  return MayDeleteUnless(hasBudget || HasWorkToInvoice(project.Code), show);
}

// ---- time and cost budgets ------------------------------------------------------------------------------------------

void BeginTimeBudget(TimeBudgetVc &budget) {
  BlankAmounts(budget);
  budget.SpecFlag = Settings<ProjectSetBlock>().TimeSpecFlag;
}
void BeginCostBudget(CostBudgetVc &budget) {
  BlankAmounts(budget);
  budget.SpecFlag = Settings<ProjectSetBlock>().OtherSpecFlag;
}

template <class T> void BudgetTyped(T &budget, const T &, FieldRef field) {
  if (!(field == &T::PRCode)) return;
  if (const auto project = Find<ProjectVc>(budget.PRCode)) budget.ProjName = project->Name;
}

// A budget without rows keeps the sum that the user has typed.
template <class T> void SumUp(T &budget) {
  const m4val typed = budget.BudgetSum;
  SumRows(budget);
  if (RowsOf(budget).empty()) budget.BudgetSum = typed;
}

bool MayDeleteCostBudget(const CostBudgetVc &budget, bool show) {
  return MayDeleteUnless(!budget.BudgetSum.isZero() || !budget.InvoiceableSum.isZero(), show);
}

} // namespace

std::span<const RegisterRules> ProjectRules() {
  static const RegisterRules rules[] = {
      Rules<ProjectVc>{
          .validate = ValidateProject,
          .keep = KeepProject,
          .mayDelete = MayDeleteProject,
          .defaults = BeginProject,
          .resetDuplicate = CopyProject,
          .typed = ProjectTyped,
          .typedFields = {&ProjectVc::CustCode, &ProjectVc::PRLeader},
          .completeImport = TakeOwnTotals, // the prepayment totals in a text file are ignored
      },
      Rules<TimeBudgetVc>{
          .defaults = BeginTimeBudget,
          .typed = BudgetTyped,
          .typedFields = {&TimeBudgetVc::PRCode, &TimeBudgetVc::DiscountPct, &TimeBudgetVc::FixedSum,
                          &TimeBudgetVc::BudgetSum, &TimeBudgetVc::Row::BudgetQty, &TimeBudgetVc::Row::InvQty,
                          &TimeBudgetVc::Row::UnitPrice},
          .sumUp = SumUp,
      },
      Rules<CostBudgetVc>{
          .mayDelete = MayDeleteCostBudget,
          .defaults = BeginCostBudget,
          .typed = BudgetTyped,
          .typedFields = {&CostBudgetVc::PRCode, &CostBudgetVc::DiscountPct, &CostBudgetVc::FixedSum,
                          &CostBudgetVc::BudgetSum, &CostBudgetVc::Row::BudgetQty, &CostBudgetVc::Row::UnitPrice,
                          &CostBudgetVc::Row::MarkupPct, &CostBudgetVc::Row::RegSum},
          .sumUp = SumUp,
      },
  };
  return rules;
}
