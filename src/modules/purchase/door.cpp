#include "modules/purchase/door.h"

void JoinPurchase() {
  AddRules(SupplierRules());
  AddRules(PurchaseOrderRules());
  AddRules(PurchaseInvoiceRules());
  AddRules(SupplierPaymentRules());
  AddRules(ExpenseRules());
  AddRules(PersonPaymentRules());
  AddRules(PurchaseSettingsRules());
  AddActions(PurchaseInvoiceActions());
  AddActions(SupplierPaymentActions());
  AddActions(ExpenseActions());
  AddActions(PersonPaymentActions());
  AddRecordCommands(PurchaseCommands());
}
