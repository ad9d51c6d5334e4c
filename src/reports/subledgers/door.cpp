#include "reports/subledgers/door.h"

void JoinSubLedgerReports() {
  static const Run runs[] = {
      {16, OpenInvoicesByDueDate}, {32, PaymentForecast}, {94, SalesVatJournal},
      {95, PurchaseVatJournal},    {124, CashFlow},
  };
  reports.add(runs);
}
