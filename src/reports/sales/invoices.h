// Shared by the reports on invoices and receipts.
#pragma once

#include "documents/values/invoicekinds.h"
#include "modules/sales/invoices.h"
#include "output/report.h"
#include "reports/asked.h"

void PrintCreditedRow(Report &report, const InvoiceVc::Row &row); // names the invoice that is credited

// PrintInvoiceJournalEntry prints an invoice with its rows and totals. PrintInvoiceHeadings prints the column headings.
void PrintInvoiceHeadings(Report &report);
void PrintInvoiceJournalEntry(Report &report, const InvoiceVc &invoice);
