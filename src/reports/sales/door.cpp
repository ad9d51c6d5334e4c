#include "reports/sales/door.h"

void JoinSalesReports() {
  static const Run runs[] = {
      {18, CustomerStatements},
      {1, InvoiceJournal}, {5, CustomerOpenInvoices},   {13, ReceiptJournal},
      {57, SalesJournal}, {87, CombinedJournals},
      {34, CustomerLedger},
      {60, ReceivablesByAccount},
  };
  reports.add(runs);
  static const Run ofPartners[] = {
      {3, CustomerList},      {27, SupplierList},      {66, CustomerStatus},   {72, CommissionOfSalespersons},
      {113, ItemsBySupplier}, {125, PaymentBehaviour}, {126, InvoicePayments}, {170, OwnCustomerStatus},
  };
  reports.add(ofPartners);
  AddActions(StatusActions());
}
