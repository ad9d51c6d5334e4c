// The reports of sales.
#pragma once

#include "registers/RcVc.h"

void InvoiceJournal(const RcVc &spec);
void SalesJournal(const RcVc &spec);
void ReceiptJournal(const RcVc &spec);
void InvoicePostingJournal(const RcVc &spec);
// Takes `spec` without const, unlike the other reports here, so it can change the caller's record.
void CombinedJournals(RcVc &spec);
void CustomerOpenInvoices(const RcVc &spec);
void OpenInvoicesByDueDate(const RcVc &spec);
