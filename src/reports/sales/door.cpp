#include "reports/sales/door.h"

void JoinSalesReports() {
  static const Run runs[] = {
      {18, CustomerStatements},
      {1, InvoiceJournal}, {5, CustomerOpenInvoices},   {13, ReceiptJournal},   {16, OpenInvoicesByDueDate},
      {57, SalesJournal}, {87, CombinedJournals},
  };
  reports.add(runs);
}
