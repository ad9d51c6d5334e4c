#include "modules/sales/door.h"

#include "modules/sales/jobs.h"

void JoinSales() {
  AddRules(CustomerRules());
  AddRules(QuotationRules());
  AddRules(OrderRules());
  AddRules(InvoiceRules());
  AddRules(ReceiptRules());
  AddRules(SalesSettingsRules());
  AddRules(VatCodeRules());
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

std::span<const Run> SalesMaintenances() {
  static const Run runs[] = {
      {.number = 4, .body = CreateInterestInvoices, .propose = ProposeInterest},
      {6, CreateTestInvoices},
      {8, ApproveInvoices},
      {13, InvoiceDeliveries},
      {16, UpdatePrices},
      {21, WriteOffOpenInvoices},
      {27, RecalcOrderQuantities},
  };
  return runs;
}
