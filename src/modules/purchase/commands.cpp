// Commands in the windows of purchases: Print, and the items of each window's own menu.
#include "classes/maintenances.h"
#include "classes/payroll.h"
#include "classes/purchase.h"
#include "classes/stock.h"
#include "ledger/records/actionnumbers.h"
#include "lists/documents.h"
#include "modules/purchase/door.h"
#include "registers/PurchInvVc.h"
#include "windows/jobs/jobs.h"

using namespace command;

namespace {

void PrintPurchaseInvoice(Window window) { StartReport(ReportOn(36, IntToText(Shown<PurchInvVc>(window).SerNr))); }

} // namespace

std::span<const ClassCommand> PurchaseCommands() {
  using namespace CreateFrom;
  static const ClassCommand commands[] = {
      {PurchOrderListClass, printItem, Act{RecordActions::printPurchaseOrder}},
      {PurchOrderListClass, 1, Act{RecordActions::orderFromSupplier}},
      {PurchOrderListClass, 2, Act{RecordActions::closePurchaseOrder}},
      {PurchOrderListClass, 3, Open{JobOrderStockClass}},
      {PurchOrderListClass, 4, Create{goodsReceiptFromPurchaseOrder, GoodsInClass}},
      {PurchOrderClass, printItem, MarkedDocument{DocType::purchaseOrder, RecordActions::printPurchaseOrder}},
      {PurchOrderClass, 1, Create{goodsReceiptFromPurchaseOrder, GoodsInClass}},
      {PurchOrderClass, 2, Create{purchaseInvoiceFromPurchaseOrder, PurchInvoiceClass}},
      {PurchInvoiceListClass, 1, Act{RecordActions::approvePurchaseInvoice}},
      {PurchInvoiceClass, printItem, PrintPurchaseInvoice},
      {SuppPaymentListClass, printItem, Act{RecordActions::printSupplierPayment}},
      {SuppPaymentListClass, 1, Act{RecordActions::approveSupplierPayment}},
      {SuppPaymentListClass, 2, Act{RecordActions::postSupplierPayment}},
      {SuppPaymentListClass, 3, Open{JobPayProposalClass}},
      {SuppPaymentClass, printItem, Act{RecordActions::printSupplierPayment}},
      {SuppPaymentClass, 1, Act{RecordActions::printSupplierPayment}},
      {SuppPaymentClass, 2, Open{JobPayProposalClass}},
      {ExpenseListClass, 1, Act{RecordActions::approveExpense}},
      {PersPaymentListClass, printItem, Act{RecordActions::printPersonPayment}},
      {PersPaymentListClass, 1, Act{RecordActions::approvePersonPayment}},
      {PersPaymentListClass, 2, Act{RecordActions::postPersonPayment}},
      {PersPaymentClass, printItem, Document{DocType::personPayment}},
  };
  return commands;
}
