// The door of the reports of the payroll, and the reports behind it.
#pragma once

#include "output/runs.h"

void JoinPayrollReports();

void PaySlipSummary(const RcVc &spec);
void PaySlipPreview(const RcVc &spec);
void PaySlips(const RcVc &spec, bool toHandOut);
void EmployeesByDepartment(const RcVc &spec);
