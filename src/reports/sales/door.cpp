/*
 * Connects report numbers with the functions that print them and hands the table to the list of
 * reports, together with the status actions.
 */
#include "reports/sales/door.h"

void JoinSalesReports() {
  // Static, so the table outlives this call.
  static const Run runs[] = {
      {1, InvoiceJournal},        {3, CustomerList},       {5, CustomerOpenInvoices},      {13, ReceiptJournal},
      {18, CustomerStatements},   {27, SupplierList},      {34, CustomerLedger},           {57, SalesJournal},
      {60, ReceivablesByAccount}, {66, CustomerStatus},    {72, CommissionOfSalespersons}, {87, CombinedJournals},
      {113, ItemsBySupplier},     {125, PaymentBehaviour}, {126, InvoicePayments},         {170, OwnCustomerStatus},
  };
  reports.add(runs);
  AddActions(StatusActions());
}
