/*
 * Prints the documents of records, and offers the same printing to users as a table of actions. An
 * action made by Printing() calls a print function and turns its bool into an action result. The
 * functions that mark a record do so only after the printing has succeeded, within one
 * DocumentBatch that spans both steps. Types without a function of their own go through plain
 * Print(), which adds no mark here.
 */
#include "documents/actions.h"

#include "documents/door.h"
#include "documents/forms/job.h"
#include "documents/marks.h"
#include "documents/values/documents.h"
#include "lists/documents.h"
#include "messages/Payments.h"
#include "modules/purchase/supplierpayments.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/GoodsInVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/QTVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/WorkOrderVc.h"
#include "windows/needs.h"

namespace {

template <int Type, class T> bool Print(T &record) { return PrintDocument(Type, T::number, &record); }

template <int Type, class T> bool PrintAndMark(T &record, PrintMark mark) {
  const DocumentBatch batch;
  // A refused document returns here, before the mark, so the record does not count as printed.
  if (!Print<Type>(record)) return false;
  MarkWhenPrinted(mark, record.SerNr);
  return true;
}

// Prints the payment for the bank. If it was already sent, only shows a message, so that it is not paid twice.
bool PrintUnlessSent(SuppPayVc &payment) {
  // Both flags are needed to hold the printing back: a payment that is marked as sent but not
  // approved is still printed. The blocked case returns true, so the action counts as done and not
  // as refused.
  if (!payment.ApprovedFlag || !payment.SentFlag) return PrintSupplierPaymentDocs(payment);
  const DocumentBatch batch;
  DocumentBatch::TellAtEnd(msg::PaymentWasSent);
  return true;
}

// Makes the action with which a user prints the document of a record. Printing changes nothing in the stored record,
// except the flag that the document was printed (marks.h).
template <int Type, class T, bool (*print)(T &) = Print<Type, T>> Action<T> Printing(int number) {
  // `Type` feeds only `.prints` and the default print function. A print function passed in chooses
  // its document itself, so the two have to agree.
  return {.number = number,
          .run = [](T &record, Recid) { return print(record) ? ActionResult::done : ActionResult::refused; },
          .whileEdited = Edited::runs,
          .prints = [](const T &) { return Type; }};
}

Action<ShipVc> PrintingDelivery() {
  auto action = Printing<DocType::deliveryNote, ShipVc, PrintDeliveryDoc>(RecordActions::printShipment);
  // The type depends on the record here, so the fixed answer of Printing() is replaced. The
  // condition has to stay the same as in PrintDeliveryDoc(), or the action would announce another
  // document than it prints.
  action.prints = [](const ShipVc &delivery) { return delivery.OKFlag ? DocType::deliveryNote : DocType::pickingList; };
  return action;
}

} // namespace

bool PrintInvoiceDoc(InvoiceVc &invoice) {
  return PrintAndMark<DocType::invoice>(invoice, invoice.OKFlag ? PrintMark::invoice : PrintMark::draftInvoice);
}

bool PrintInvoiceAsFirst(InvoiceVc &invoice) {
  // Changes the caller's record, and has to come before the printing, which gets this same record.
  invoice.PrintFlag = 0;
  return PrintInvoiceDoc(invoice);
}

bool PrintOrderDoc(OrderVc &order) { return PrintAndMark<DocType::order>(order, PrintMark::order); }

bool PrintDeliveryDoc(ShipVc &shipment) {
  return shipment.OKFlag ? PrintAndMark<DocType::deliveryNote>(shipment, PrintMark::deliveryNote)
                         : PrintAndMark<DocType::pickingList>(shipment, PrintMark::pickingList);
}

bool PrintPurchaseOrderDoc(POVc &order) {
  return PrintAndMark<DocType::purchaseOrder>(order, PrintMark::purchaseOrder);
}

bool PrintSupplierPaymentDocs(SuppPayVc &payment) {
  const DocumentBatch batch;
  const std::vector<DocPointer> documents = SupplierPaymentDocuments(payment);
  // The first refused document ends the run: if the second of three fails, the third is not tried
  // and the payment is not marked, although the first was accepted.
  for (const DocPointer &document : documents)
    if (!DocPrintJob(*document)) return false;
  // An unapproved payment is printed without a mark. A payment with no documents also returns
  // true, but nothing is marked.
  if (!payment.ApprovedFlag || documents.empty()) return true;
  MarkWhenPrinted(PrintMark::supplierPayment, payment.SerNr);
  const bool waitedForTheBank = HasBankPaymentFile() && !payment.SentFlag && !payment.OKFlag;
  if (waitedForTheBank) DocumentBatch::TellAtEnd(msg::CountsAsSent);
  return true;
}

std::span<const RecordAction> PrintingActions() {
  using namespace RecordActions;
  // Built at the first call and kept until the program ends, so the returned span stays valid.
  static const RecordAction actions[] = {
      Printing<DocType::invoice, InvoiceVc, PrintInvoiceDoc>(printInvoice),
      Printing<DocType::invoice, InvoiceVc, PrintInvoiceAsFirst>(printInvoiceAgain),
      Printing<DocType::quotation, QTVc>(printQuotation),
      Printing<DocType::order, OrderVc, PrintOrderDoc>(printOrder),
      Printing<DocType::orderCopy, OrderVc>(printOrder2),
      PrintingDelivery(),
      Printing<DocType::contract, ContractVc>(printContract),
      Printing<DocType::workOrder, WorkOrderVc>(printWorkOrder),
      Printing<DocType::purchaseOrder, POVc, PrintPurchaseOrderDoc>(printPurchaseOrder),
      Printing<DocType::supplierPayment, SuppPayVc, PrintUnlessSent>(printSupplierPayment),
      Printing<DocType::personPayment, PersPayVc>(printPersonPayment),
      Printing<DocType::goodsReceipt, GoodsInVc>(printGoodsReceipt),
      Printing<DocType::production, ProdVc>(printProduction),
      Printing<DocType::timeSheet, TimeSheetVc>(printTimeSheet),
      Printing<DocType::cashIn, CashInVc>(printCashIn),
      Printing<DocType::cashOut, CashOutVc>(printCashOut),
  };
  return actions;
}
