#include "modules/payroll/door.h"

void JoinPayroll() {
  AddRules(PaySlipRules());
  AddRecordCommands(PayrollCommands());
}
