#include "modules/payroll/door.h"

void JoinPayroll() {
  AddRules(PaySlipRules());
  maintenances.add(PayrollMaintenances());
  AddRecordCommands(PayrollCommands());
  AddWindowRules(PayrollWindowRules());
}
