#include "reports/purchase/door.h"

void JoinPurchaseReports() {
  static const Run runs[] = {
      {26, PurchaseInvoiceJournal}, {28, SupplierPaymentJournal}, {30, SupplierPurchases},
      {31, SupplierOpenInvoices},   {35, SupplierLedger},         {36, PurchaseInvoiceVouchers},
      {91, ExpenseJournal},         {92, PersonalPaymentJournal}, {93, PersonalLedger},
  };
  reports.add(runs);
}
