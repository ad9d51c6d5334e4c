// Declares the sales reports, and JoinSalesReports(), which adds them to the list of reports.
#pragma once

#include "ledger/records/actions.h"
#include "output/runs.h"

// Gives the sales reports a common form: each takes an RcVc with what was asked for and returns
// nothing, which lets JoinSalesReports pair them with numbers in one table.
void JoinSalesReports();

std::span<const RecordAction> StatusActions();

void InvoiceJournal(const RcVc &spec);
void SalesJournal(const RcVc &spec);
void ReceiptJournal(const RcVc &spec);
// The only one here that may change its spec, so it can't be given a const one.
void CombinedJournals(RcVc &spec);
void CustomerOpenInvoices(const RcVc &spec);
void CustomerStatements(const RcVc &spec);
void CustomerList(const RcVc &spec);
void SupplierList(const RcVc &spec);
void ItemsBySupplier(const RcVc &spec);
void CustomerStatus(const RcVc &spec);
void OwnCustomerStatus(const RcVc &spec);
void PaymentBehaviour(const RcVc &spec);
void InvoicePayments(const RcVc &spec);
void CommissionOfSalespersons(const RcVc &spec);
void CustomerLedger(const RcVc &spec);
void ReceivablesByAccount(const RcVc &spec);
