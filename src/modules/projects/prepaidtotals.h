// What a project has of its prepayments: its plan, and the totals of what was invoiced and deducted. All of it is as an
// invoice to its customer would have it: in his currency, and with VAT if his prices have it.
//
// The project remembers what that was. Where an invoice would have it otherwise by now, plan and totals are converted, once:
// when the project or its customer is stored, or else with the next invoice that counts for it.
#pragma once

#include "modules/sales/paiddown.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"

inline m4val PrepaymentToDeduct(const ProjectVc &project) { return project.PrepaidInvoiced + project.PrepaidDeducted; }
bool HasPrepaymentLeft(const ProjectVc &project);

// As an invoice would have it today. Nothing is stored.
Record<ProjectVc> AsInvoicedToday(Record<ProjectVc> project);

// It had another customer, or he had other terms. What somebody has typed into the plan in this store stands as it is.
// False: plan and totals are as they were.
bool ConvertPrepayments(ProjectVc &project, const ProjectVc &stored, const CustVc &was, const CustVc &is);
void RememberTerms(ProjectVc &project); // of a new one
// Of one from a text file. Its plan stands as it is there, and the totals are those of the invoices in this company.
void TakeOwnTotals(ProjectVc &project);

// The projects whose totals have rows of the invoice. An order counts for the one that it is on.
std::vector<Record<ProjectVc>> ProjectsPrepaidBy(const InvoiceVc &invoice);
void CountPrepayments(ProjectVc &project, const InvoiceVc &invoice, int sign); // -1 takes them back
// An order takes what was paid down on it along when it joins a project, or leaves it.
void MoveDownPayments(const OrderVc &stored, const OrderVc &order);

// What the totals have of invoices that were cleared away.
m4val ClearedAway(const ProjectVc &project);
