// The door of the reports of sales, and the reports behind it.
#pragma once

#include "output/runs.h"

void JoinSalesReports();

void InvoiceJournal(const RcVc &spec);
void SalesJournal(const RcVc &spec);
void ReceiptJournal(const RcVc &spec);
void CombinedJournals(RcVc &spec);
void CustomerOpenInvoices(const RcVc &spec);
void CustomerStatements(const RcVc &spec);
void OpenInvoicesByDueDate(const RcVc &spec);
