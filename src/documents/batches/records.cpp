// Jobs that print a document for each record of a range, such as the invoices 1000:1199. A job ends at the first
// document that could not be printed.
#include "documents/actions.h"
#include "documents/batches/asked.h"
#include "documents/door.h"
#include "documents/forms/job.h"
#include "documents/values/documents.h"
#include "lists/documents.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/ContractVc.h"
#include "registers/GoodsInVc.h"
#include "registers/PersPayVc.h"
#include "registers/ProdVc.h"
#include "registers/ProjectVc.h"
#include "registers/QTVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"
#include "registers/TimeSheetVc.h"
#include "registers/WorkOrderVc.h"
#include "values/InvoiceKind.h"
#include "values/InvoicePrintChoice.h"
#include "windows/needs.h"

namespace {

// What a job does if the user has not typed any record numbers. Most jobs then ask for them: otherwise they would print
// the documents of all years.
enum class Unnamed { asked, everything };

template <class T, class Print> void PrintRange(const RcVc &spec, Print print) {
  for (auto &record : Walk<T>().within(ParseIntRange(spec.SelText1)).breakable())
    if (!print(*record)) return;
}

template <class T, class Print> Run EachBy(int type, Print print, Unnamed unnamed) {
  return {.number = type,
          .body = [=](RcVc &spec) { PrintRange<T>(spec, print); },
          .check = unnamed == Unnamed::asked ? NamesNumbers : nullptr};
}
template <class T> Run Each(int type, bool (*print)(T &), Unnamed unnamed = Unnamed::asked) {
  return EachBy<T>(type, print, unnamed);
}
template <class T> Run Each(int type, Unnamed unnamed = Unnamed::asked) {
  return EachBy<T>(
      type, [type](T &record) { return PrintDocument(type, T::number, &record); }, unnamed);
}

bool IsKindAsked(const RcVc &spec, const InvoiceVc &invoice) {
  switch (invoice.InvType) {
  case InvoiceKind::cash: return spec.Opt3;
  case InvoiceKind::credit: return spec.Opt4;
  case InvoiceKind::interest: return spec.Opt5;
  default: return spec.Opt2;
  }
}

bool MayPrintInvoices(const RcVc &spec) { return spec.SelMode != InvoicePrintChoice::notPrinted || NamesNumbers(spec); }

void BatchPrintInvoiceForms(const RcVc &spec) {
  PrintRange<InvoiceVc>(spec, [&](InvoiceVc &invoice) {
    if (!IsKindAsked(spec, invoice)) return true;
    switch (spec.SelMode) {
    case InvoicePrintChoice::notPrinted: return invoice.PrintFlag || PrintInvoiceDoc(invoice);
    case InvoicePrintChoice::all: return PrintInvoiceDoc(invoice);
    case InvoicePrintChoice::allAsFirst: return PrintInvoiceAsFirst(invoice);
    default: return false;
    }
  });
}

void BatchPrintSupplierPayments(const RcVc &spec) {
  const bool alsoSent = spec.Opt2 == 1;
  PrintRange<SuppPayVc>(
      spec, [&](SuppPayVc &payment) { return (payment.SentFlag && !alsoSent) || PrintSupplierPaymentDocs(payment); });
}

void BatchPrintProjectDocs(const RcVc &spec) {
  const std::string_view projectClass = spec.SelText2;
  const bool onlyWithTime = spec.Opt31;
  const TimeOfProjects time(spec);
  for (auto &project : Walk<ProjectVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!projectClass.empty() && PStrCompare(project->PRClass, projectClass) != 0) continue;
    if (onlyWithTime && time.of(project->Code).empty()) continue;
    if (!DocPrintJob(*ProjectDocument(*project, time))) return;
  }
}

} // namespace

std::span<const Run> RecordBatches() {
  using namespace DocType;
  static const Run runs[] = {
      {.number = invoice,
       .body = BatchPrintInvoiceForms,
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = 1; },
       .check = MayPrintInvoices},
      Each<InvoiceVc>(invoiceCopy),
      Each<InvoiceVc>(invoiceCopy2),
      Each<InvoiceVc>(invoiceCopy3),
      Each<QTVc>(quotation),
      Each(order, PrintOrderDoc),
      Each<OrderVc>(orderCopy),
      Each(deliveryNote, PrintDeliveryDoc),
      Each<ShipVc>(pickingList),
      Each<ShipVc>(deliveryCopy),
      Each<ContractVc>(contract),
      Each<WorkOrderVc>(workOrder),
      Each(purchaseOrder, PrintPurchaseOrderDoc, Unnamed::everything),
      {supplierPayment, BatchPrintSupplierPayments},
      Each<PersPayVc>(personPayment),
      Each<GoodsInVc>(goodsReceipt),
      Each<StockMovVc>(stockMovement),
      Each<StockOutVc>(stockIssue),
      Each<ProdVc>(production, Unnamed::everything),
      {.number = project, .body = BatchPrintProjectDocs, .propose = [](RcVc &spec) { spec.Opt31 = 0; }},
      Each<TimeSheetVc>(timeSheet),
      Each<CashInVc>(cashIn, Unnamed::everything),
      Each<CashOutVc>(cashOut, Unnamed::everything),
  };
  return runs;
}
