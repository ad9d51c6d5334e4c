// The prepayments of a project: the plan in its rows, and the totals that were invoiced and deducted. All these amounts
// are as on an invoice to the customer: in the customer's currency, and with VAT if the customer's prices include it.
//
// The project stores these terms in PrepaidCurncy and PrepaidVat. If the customer's terms change, the plan and the
// totals are converted once: when the project or the customer is stored, or with the next invoice for the project.
#pragma once

#include "modules/sales/paiddown.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"

inline m4val PrepaymentToDeduct(const ProjectVc &project) { return project.PrepaidInvoiced + project.PrepaidDeducted; }
bool HasPrepaymentLeft(const ProjectVc &project);

// The project with its plan and totals converted to the currency and VAT that the customer has today. Nothing is
// stored.
Record<ProjectVc> AsInvoicedToday(Record<ProjectVc> project);

// A project has a plan of prepayments, and totals of the prepayments that were invoiced and deducted. Converts both
// after the project got another customer, or the customer got another currency or VAT. Amounts that the user has just
// typed into the plan do not change. Returns false if nothing has changed.
bool ConvertPrepayments(ProjectVc &project, const ProjectVc &stored, const CustVc &was, const CustVc &is);
void RememberTerms(ProjectVc &project); // stores its customer's terms in a new project
// For a project that is imported from a text file. The totals in the file are ignored: the project gets the totals that
// it already has in this company, or blank ones if it is new. Invoices that are imported later add to them.
void TakeOwnTotals(ProjectVc &project);

// The projects whose totals include rows of this invoice. A down payment on an order counts for
// the project of the order.
std::vector<Record<ProjectVc>> ProjectsPrepaidBy(const InvoiceVc &invoice);
void CountPrepayments(ProjectVc &project, const InvoiceVc &invoice, int sign); // `sign` 1 adds, -1 subtracts
// If the order's project, currency or InclVAT has changed: subtracts its down payments from the totals of the old
// project, and adds them to the totals of the new project.
void MoveDownPayments(const OrderVc &stored, const OrderVc &order);

// The part of the project's prepayment totals that comes from deleted invoices.
m4val ClearedAway(const ProjectVc &project);
