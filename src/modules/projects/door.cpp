#include "modules/projects/door.h"

void JoinProjects() {
  AddRules(ProjectRules());
  AddRules(ProjectBudgetRules());
  AddRules(WorkPriceRules());
  AddRules(WorkPriceSettings());
  AddRules(TimeSheetRules());
  AddRules(ProjectWorkRules());
  AddRules(ProjectInvoiceRules());
  AddRules(ProjectOrderRules());
  AddActions(TimeSheetActions());
  AddWorks(ProjectWorks());
  maintenances.add(ProjectMaintenances());
  batchJobs.add(ProjectBatchJobs());
  AddWindowRules(ProjectBudgetWindowRules());
  AddWindowRules(TimeSheetWindowRules());
  AddWindowRules(QuotationBudgetWindowRules());
  AddRecordCommands(ProjectCommands());
}
