// What the reports of invoices and receipts share.
#pragma once

#include "documents/values/invoicekinds.h"
#include "modules/sales/invoices.h"
#include "output/report.h"
#include "reports/asked.h"

// An amount of the invoice as it counts: below zero for a credit note.
inline m4val Signed(const m4val &amount, const InvoiceVc &invoice) { return IsCreditNote(invoice) ? -amount : amount; }

void PrintCreditedRow(Report &report, const InvoiceVc::Row &row); // which invoice a credit note is for

// Invoices in full (reports/wholedocument.h).
void PrintInvoiceHeadings(Report &report);
void PrintInvoiceJournalEntry(Report &report, const InvoiceVc &invoice);
