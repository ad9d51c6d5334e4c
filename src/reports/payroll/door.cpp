#include "reports/payroll/door.h"

void JoinPayrollReports() {
  static const Run runs[] = {
      {100, PaySlipSummary}, {101, [](RcVc &spec) { PaySlips(spec, false); }}, {102, EmployeesByDepartment},
      {103, PaySlipPreview}, {104, [](RcVc &spec) { PaySlips(spec, true); }},
  };
  reports.add(runs);
}
