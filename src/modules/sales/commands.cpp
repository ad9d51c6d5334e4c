// Commands in the windows of sales: Print, and the items of each window's own menu.
#include "classes/maintenances.h"
#include "classes/orders.h"
#include "classes/sales.h"
#include "ledger/records/actionnumbers.h"
#include "lists/documents.h"
#include "modules/sales/door.h"
#include "modules/stock/shipments.h"
#include "registers/InvoiceVc.h"
#include "registers/ReceiptVc.h"
#include "texts/SalesDocuments.h"
#include "windows/jobs/jobs.h"

using namespace command;

namespace {

void PrintReceipt(Window window) {
  const ReceiptVc &receipt = Shown<ReceiptVc>(window);
  RcVc spec = ReportOn(13, IntToText(receipt.SerNr));
  spec.AskPrinter = spec.Opt2 = spec.Opt3 = 1;
  spec.sStartDate = spec.sEndDate = receipt.TransDate;
  StartReport(spec);
}

// An invoice that is not stored yet is printed as a draft, even if the user has ticked OKFlag.
void PrintInvoice(Window window) {
  if (IsStored(window)) return Do(window, Act{RecordActions::printInvoice});
  std::int16_t &approved = Shown<InvoiceVc>(window).OKFlag;
  const std::int16_t before = std::exchange(approved, 0);
  Do(window, Document{DocType::invoice});
  approved = before;
}

void ShowPaymentsOfInvoice(Window window) {
  RcVc spec = ReportOn(126, {});
  spec.SerFrom = Shown<InvoiceVc>(window).SerNr;
  spec.Media = Medium::window;
  StartReport(spec);
}

int AskForReturn(Recid id) {
  Record<OrderVc> order;
  return ReadRecordById(OrderVc::number, id, order.buffer()) && HasAllGone(*order) ? texts::SalesDocuments::CreateReturn
                                                                                   : 0;
}

} // namespace

std::span<const ClassCommand> SalesCommands() {
  using namespace CreateFrom;
  static const ClassCommand commands[] = {
      {QuotationListClass, printItem, Act{RecordActions::printQuotation}},
      {QuotationListClass, 1, Create{orderFromQuotation, OrderClass}},
      {QuotationListClass, 2, Create{invoiceFromQuotation, InvoiceClass}},
      {QuotationClass, printItem, Document{DocType::quotation}},
      {QuotationClass, 1, Create{orderFromQuotation, OrderClass}},
      {QuotationClass, 2, ShowItemStatus},
      {QuotationClass, 3, Open{JobProjBudgetClass, 3}},
      {QuotationClass, 4, Create{invoiceFromQuotation, InvoiceClass}},
      {OrderListClass, printItem, Act{RecordActions::printOrder}},
      {OrderListClass, 1, Create{deliveryFromOrder, ShipmentClass, AskForReturn}},
      {OrderListClass, 2, Create{invoiceFromOrder, InvoiceClass}},
      {OrderListClass, 3, Create{prepaymentFromOrder, InvoiceClass}},
      {OrderListClass, 4, Act{RecordActions::reportOrder}},
      {OrderListClass, 5, Act{RecordActions::suggestPurchases}},
      {OrderClass, printItem, MarkedDocument{DocType::order, RecordActions::printOrder}},
      {OrderClass, 1, Create{deliveryFromOrder, ShipmentClass, AskForReturn}},
      {OrderClass, 2, Create{invoiceFromOrder, InvoiceClass}},
      {OrderClass, 3, ShowItemStatus},
      {OrderClass, 4, Create{prepaymentFromOrder, InvoiceClass}},
      {OrderClass, 5, Document{DocType::orderCopy}},
      {OrderClass, 6, Act{RecordActions::reportOrder, true}},
      {InvoiceListClass, printItem, Act{RecordActions::printInvoice}},
      {InvoiceListClass, 1, Act{RecordActions::approveInvoice}},
      {InvoiceListClass, 2, Document{DocType::invoiceCopy}},
      {InvoiceListClass, 3, Act{RecordActions::reportInvoice}},
      {InvoiceClass, printItem, PrintInvoice},
      {InvoiceClass, 1, ShowItemStatus},
      {InvoiceClass, 3, ShowPaymentsOfInvoice},
      {InvoiceClass, 4, Document{DocType::invoiceCopy}},
      {ProFormaClass, 1, ShowItemStatus},
      {ReceiptListClass, 1, Act{RecordActions::approveReceipt}},
      {ReceiptClass, printItem, PrintReceipt},
      {ReceiptClass, 3, WorkOut{receiptSplit}},
      {CustomerListClass, 1, Act{RecordActions::reportCustomer}},
      {CustomerListClass, 3, Act{RecordActions::reportCustomer}},
      {CustomerClass, 1, Act{RecordActions::reportCustomer, true}},
      {ActivityListClass, 1, Act{RecordActions::finishActivity}},
  };
  return commands;
}
