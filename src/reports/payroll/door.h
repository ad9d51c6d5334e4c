// Declares the payroll reports, and JoinPayrollReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinPayrollReports();

void PaySlipSummary(const RcVc &spec);
void PaySlipPreview(const RcVc &spec);
void PaySlips(const RcVc &spec, bool toHandOut);
void EmployeesByDepartment(const RcVc &spec);
