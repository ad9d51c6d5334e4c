// Declares the reports on purchases and expenses, and JoinPurchaseReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinPurchaseReports();

void PurchaseInvoiceJournal(const RcVc &spec);
void PurchaseInvoiceVouchers(const RcVc &spec);
void SupplierPaymentJournal(const RcVc &spec);
void SupplierOpenInvoices(const RcVc &spec);
void SupplierLedger(const RcVc &spec);
void SupplierPurchases(const RcVc &spec);
void ExpenseJournal(const RcVc &spec);
void PersonalPaymentJournal(const RcVc &spec);
void PersonalLedger(const RcVc &spec);
