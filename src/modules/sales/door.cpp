#include "modules/sales/door.h"

void JoinSales() {
  AddRules(CustomerRules());
  AddRules(QuotationRules());
  AddRules(OrderRules());
  AddRules(InvoiceRules());
  AddRules(ReceiptRules());
  AddRules(SalesSettingsRules());
  AddActions(CustomerActions());
  AddActions(InvoiceActions());
  AddActions(ReceiptActions());
  AddWindowRules(SalesWindowRules());
  AddWindowRules(ReceiptWindowRules());
  AddWorks(SalesFollowUps());
  AddWorks(ReceiptWorks());
  maintenances.add(SalesMaintenances());
  AddRecordCommands(SalesCommands());
  AddRequests(CreditRequests());
}
