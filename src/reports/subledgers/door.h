// The door of what the ledgers of customers, suppliers and persons have in common, and of the reports that are about both
// sales and purchases.
#pragma once

#include "output/runs.h"

void JoinSubLedgerReports();

void OpenInvoicesByDueDate(const RcVc &spec);
void PaymentForecast(const RcVc &spec);
void CashFlow(const RcVc &spec);
void SalesVatJournal(const RcVc &spec);
void PurchaseVatJournal(const RcVc &spec);
