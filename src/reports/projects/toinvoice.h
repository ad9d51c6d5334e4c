// The sections of report 175, which shows for each project what can be invoiced.
#pragma once

#include "output/report.h"
#include "registers/ProjectVc.h"

// Prints the name of the section, then the project with its customer and leader.
void PrintProjectHead(Report &report, int section, const ProjectVc &project);

// Prints the project's time and cost budgets, in quantities or in amounts.
void PrintBudgets(Report &report, const ProjectVc &project, bool amounts);

struct WorkSums {
  m4val work = m4val::blank(), budget = m4val::blank();
};
// Prints the project's work and goods that are not invoiced, next to the budget for them. Prints nothing, not even
// headings, if there are none.
WorkSums PrintWorkNotInvoiced(Report &report, const ProjectVc &project, const tLongDate &cutOff, bool eachEntry);

// In home currency: what the prepayment plan has left to invoice, and the invoiced prepayments that are not deducted
// yet.
struct PrepaymentSums {
  m4val toInvoice = m4val::blank(), toDeduct = m4val::blank();
};
PrepaymentSums PrepaymentsOf(const ProjectVc &project);
void PrintPrepayments(Report &report, const PrepaymentSums &sums);
