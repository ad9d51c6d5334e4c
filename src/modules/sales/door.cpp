#include "modules/sales/door.h"

#include "messages/Jobs.h"
#include "modules/sales/jobs.h"
#include "output/documentcount.h"
#include "output/selections.h"

void JoinSales() {
  AddRules(CustomerRules());
  AddRules(ActivityRules());
  AddRules(QuotationRules());
  AddRules(OrderRules());
  AddRules(InvoiceRules());
  AddRules(ReceiptRules());
  AddRules(SalesTypingRules());
  AddRules(SalesSettingsRules());
  AddRules(VatCodeRules());
  AddActions(ActivityActions());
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
      {.number = 4, .body = Counting(msg::DocumentsMade, CreateInterestInvoices), .propose = ProposeInterest},
      {.number = 6, .body = Counting(msg::DocumentsMade, CreateTestInvoices)},
      {.number = 8, .body = Counting(msg::DocumentsApproved, ApproveInvoices), .check = HasNumbers<&RcVc::SelText1>},
      {.number = 13, .body = Counting(msg::DocumentsMade, InvoiceDeliveries)},
      {16, [](RcVc &spec) { UpdatePrices(spec); }},
      {.number = 21,
       .body = Counting(msg::DocumentsMade, WriteOffOpenInvoices),
       .propose = [](RcVc &spec) { spec.SerFrom = 0; }, // invoices that are overdue by more than 0 days
       .check = HasNumbers<&RcVc::SelText2>},
      {.number = 27, .body = RecalcOrderQuantities, .check = HasNumbers<&RcVc::SelText1>},
  };
  return runs;
}
