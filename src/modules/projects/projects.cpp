// Projects and their budgets.
#include "blocks/ProjectSetBlock.h"
#include "ledger/records/deleting.h"
#include "ledger/records/kept.h"
#include "ledger/records/newrecords.h"
#include "modules/projects/door.h"
#include "registers/CostBudgetVc.h"
#include "registers/ProjectVc.h"
#include "registers/TimeBudgetVc.h"

namespace {

// Codes count on from the highest.
Str<20> NextProjectCode() {
  Record<ProjectVc> last;
  if (!ReadNthRecordFromEnd(ProjectVc::number, {}, 1, last.buffer(), &last.id, true)) return "1";
  return Str<20>(IncrementCodeNumber(last->Code));
}

void BeginProject(ProjectVc &project) {
  const auto &settings = Settings<ProjectSetBlock>();
  BlankAmounts(project);
  project.Code = NextProjectCode();
  project.TimeInvMethod = settings.TimeInvMethod;
  project.OtherInvMethod = settings.OtherInvMethod;
  project.TimeSpecFlag = settings.TimeSpecFlag;
  project.OtherSpecFlag = settings.OtherSpecFlag;
  project.ShowCode = project.ShowName = project.ShowRemark = project.ShowLines = 1;
}

// The copy has invoiced nothing.
void CopyProject(ProjectVc &project) {
  project.PrepaidInvoiced = project.PrepaidDeducted = m4val::blank();
  for (ProjectVc::Row &row : RowsOf(project)) {
    row.PlanInvNr = -1;
    row.PlanUser.clear();
  }
}

void KeepProject(const ProjectVc &stored, ProjectVc &project) {
  Keep(stored, project, &ProjectVc::PrepaidInvoiced, &ProjectVc::PrepaidDeducted);
  KeepInRows(stored, project, &ProjectVc::Row::PlanInvNr);
}

bool MayDeleteProject(const ProjectVc &project, bool show) {
  return MayDeleteUnless(Exists<CostBudgetVc>(project.Code) || Exists<TimeBudgetVc>(project.Code), show);
}

bool MayDeleteCostBudget(const CostBudgetVc &budget, bool show) {
  return MayDeleteUnless(!budget.BudgetSum.isZero() || !budget.InvoiceableSum.isZero(), show);
}

} // namespace

std::span<const RegisterRules> ProjectRules() {
  static const RegisterRules rules[] = {
      Rules<ProjectVc>{
          .keep = KeepProject,
          .mayDelete = MayDeleteProject,
          .defaults = BeginProject,
          .resetDuplicate = CopyProject,
      },
      Rules<TimeBudgetVc>{
          .defaults = [](TimeBudgetVc &budget) { budget.SpecFlag = Settings<ProjectSetBlock>().TimeSpecFlag; }},
      Rules<CostBudgetVc>{
          .mayDelete = MayDeleteCostBudget,
          .defaults = [](CostBudgetVc &budget) { budget.SpecFlag = Settings<ProjectSetBlock>().OtherSpecFlag; }},
  };
  return rules;
}
