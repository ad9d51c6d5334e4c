// The sections of report 175, which shows project by project what stands to be invoiced.
#pragma once

#include "output/report.h"
#include "registers/ProjectVc.h"

// The name of the section, and whose project it is.
void PrintProjectHead(Report &report, int section, const ProjectVc &project);

// Its time and cost budgets, in quantities or amounts.
void PrintBudgets(Report &report, const ProjectVc &project, bool amounts);

struct WorkSums {
  m4val work = m4val::blank(), budget = m4val::blank();
};
// Work and goods that are not invoiced, against the budget. Nothing for a project that has none of them.
WorkSums PrintWorkNotInvoiced(Report &report, const ProjectVc &project, const tLongDate &cutOff, bool eachEntry);

// What the plan has left to invoice and what is left to deduct, in home currency.
struct PrepaymentSums {
  m4val toInvoice = m4val::blank(), toDeduct = m4val::blank();
};
PrepaymentSums PrepaymentsOf(const ProjectVc &project);
void PrintPrepayments(Report &report, const PrepaymentSums &sums);
