// Declares the reports on both sales and purchases, and JoinSubLedgerReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinSubLedgerReports();

void OpenInvoicesByDueDate(const RcVc &spec);
void PaymentForecast(const RcVc &spec);
void CashFlow(const RcVc &spec);
void SalesVatJournal(const RcVc &spec);
void PurchaseVatJournal(const RcVc &spec);
