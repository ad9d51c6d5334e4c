#include "modules/purchase/door.h"

void JoinPurchase() {
  AddRules(SupplierRules());
  AddRules(PurchaseOrderRules());
  AddRules(PurchaseInvoiceRules());
  AddRules(SupplierPaymentRules());
  AddRules(ExpenseRules());
  AddRules(PersonPaymentRules());
  AddRules(ItemSupplierRules());
  AddRules(PurchaseSettingsRules());
  AddActions(PurchaseInvoiceActions());
  AddActions(SupplierPaymentActions());
  AddActions(ExpenseActions());
  AddActions(PersonPaymentActions());
  AddActions(PurchaseOrderActions());
  AddActions(OrderingActions());
  AddWorks(PurchaseOrderWorks());
  maintenances.add(OrderingMaintenances());
  maintenances.add(ItemSupplierMaintenances());
  batchJobs.add(OrderingJobs());
  batchJobs.add(PaymentProposalJobs());
  AddWindowRules(CostWindowRules());
  AddWindowRules(PaymentWindowRules());
  AddWindowRules(PurchaseOrderWindowRules());
  AddWindowRules(OrderingWindowRules());
  AddWindowRules(PaymentProposalWindowRules());
  AddRecordCommands(PurchaseCommands());
}
