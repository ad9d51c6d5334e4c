// The jobs of the sales module. The invoices and receipts that they make are drafts (ledger/records/jobs.h).
#pragma once

#include "registers/RcVc.h"

#include <set>
#include <string>

void CreateInterestInvoices(const RcVc &spec);
void ProposeInterest(RcVc &spec); // proposes the previous month as the period
void CreateTestInvoices(const RcVc &spec);
void ApproveInvoices(const RcVc &spec);
void InvoiceDeliveries(const RcVc &spec);
void UpdatePrices(const RcVc &spec, const std::set<std::string> &onlyItems = {});
void WriteOffOpenInvoices(const RcVc &spec);
void RecalcOrderQuantities(const RcVc &spec);
