#include "modules/payroll/door.h"

void JoinPayroll() {
  AddRules(PaySlipRules());
  AddRules(PayrollSettingsRules());
  maintenances.add(PayrollMaintenances());
  AddRecordCommands(PayrollCommands());
  AddWindowRules(PayrollWindowRules());
}
