// The window of project budgets. What follows from its fields stands in budgettyping.cpp.
#include "classes/projects.h"
#include "core/services.h"
#include "modules/projects/budgets.h"
#include "modules/projects/door.h"
#include "registers/ProjectVc.h"
#include "windows/window/events.h"

static void FieldStored(Window, const ProjBudgetVc &budget, FieldRef field, bool changed) {
  if (!changed) return;
  const bool isUnknown = (field == &ProjBudgetVc::PRCode && !Exists<ProjectVc>(budget.PRCode)) ||
                         (field == &BudgetRow::ArtCode && !Exists<ItemVc>(RowsOf(budget)[field.row].ArtCode));
  if (isUnknown) desktop->machine.beep();
}

std::span<const WindowRules> ProjectBudgetWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<ProjBudgetVc>{.windowClass = ProjBudgetClass, .fieldStored = FieldStored}};
  return rules;
}
