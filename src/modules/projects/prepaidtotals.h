// The prepayments of a project: the plan in its rows, and the totals that were invoiced and deducted. All amounts are
// in the customer's currency, and with VAT if the customer's prices include it.
//
// The project stores its currency and VAT in PrepaidCurncy and PrepaidVat. If the customer gets another currency or
// VAT, all amounts are converted.
#pragma once

#include "modules/sales/paiddown.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"

inline m4val PrepaymentToDeduct(const ProjectVc &project) { return project.PrepaidInvoiced + project.PrepaidDeducted; }
bool HasPrepaymentLeft(const ProjectVc &project);

// Returns a copy of the project, with its prepayments in the customer's present currency. They include VAT if his
// prices do.
Record<ProjectVc> AsInvoicedToday(Record<ProjectVc> project);

// Converts the project's prepayments after it got another customer, or its customer got another currency or VAT.
// Returns false if no amount has changed.
bool ConvertPrepayments(ProjectVc &project, const ProjectVc &stored, const CustVc &was, const CustVc &is);
void RememberTerms(ProjectVc &project); // sets PrepaidCurncy and PrepaidVat
// An import must not change how much of a project is prepaid. So the totals in the file are replaced by the stored
// ones, or cleared if the project is new.
void TakeOwnTotals(ProjectVc &project);

// The projects whose totals include rows of this invoice. A down payment on an order counts for
// the project of the order.
std::vector<Record<ProjectVc>> ProjectsPrepaidBy(const InvoiceVc &invoice);
void CountPrepayments(ProjectVc &project, const InvoiceVc &invoice, int sign); // `sign` 1 adds, -1 subtracts
// After a change of the order: subtracts its down payments from the totals of the old project, and adds them to those
// of the new one.
void MoveDownPayments(const OrderVc &stored, const OrderVc &order);

// Old invoices may have been deleted. Returns the prepayments that were billed on them, less those that were deducted
// on them.
m4val ClearedAway(const ProjectVc &project);
