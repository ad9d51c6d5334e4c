// Shared by the reports on invoices and receipts.
#pragma once

#include "documents/values/invoicekinds.h"
#include "modules/sales/invoices.h"
#include "output/report.h"
#include "reports/asked.h"

void PrintCreditedRow(Report &report, const InvoiceVc::Row &row); // names the invoice that is credited

// Print an invoice with its head, rows of items, and totals. PrintInvoiceHeadings prints the headings of these fields.
void PrintInvoiceHeadings(Report &report);
void PrintInvoiceJournalEntry(Report &report, const InvoiceVc &invoice);
