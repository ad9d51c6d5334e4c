#include "modules/purchase/door.h"

void JoinPurchase() {
  AddRules(SupplierRules());
  AddRules(PurchaseOrderRules());
  AddRules(PurchaseInvoiceRules());
  AddRules(SupplierPaymentRules());
  AddRules(ExpenseRules());
  AddRecordCommands(PurchaseCommands());
}
