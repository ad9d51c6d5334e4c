#include "exchange/text/sentdocuments.h"

#include "database/records/imports.h"
#include "exchange/text/unsent.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "registers/CounterVc.h"
#include "registers/InvoiceVc.h"

// ---- money ----------------------------------------------------------------------------------------------------------

void WorkOutUnsent(ReceiptVc &receipt, const SentFields &sent) {
  const auto typed = NewRecord<ReceiptVc>();
  for (auto date : {&ReceiptVc::TransDate, &ReceiptVc::RecDate})
    if ((receipt.*date).empty()) receipt.*date = receipt.TransDate.empty() ? (*typed).*date : receipt.TransDate;
  if (receipt.PayMode.empty()) {
    receipt.PayMode = typed->PayMode;
    FillIn(receipt.Comment, typed->Comment);
  }
  for (ReceiptVc::Row &row : RowsOf(receipt)) {
    if (!Counts(row) || row.InvNr == NoInvoice) continue;
    const auto invoice = Find<InvoiceVc>(row.InvNr);
    if (!invoice) continue;
    FillIn(row.CustCode, invoice->CustCode);
    FillIn(row.Spec, decltype(row.Spec)(invoice->Addr0));
    if (!sent.has(&ReceiptVc::CurncyCode) && receipt.CurncyCode.empty()) receipt.CurncyCode = invoice->CurncyCode;
    if (row.RecVal.isBlank()) row.RecVal = AmountLeftOpen(receipt, row.InvNr);
  }
  if (!receipt.CurncyCode.empty() && receipt.ExchRate.isZero())
    receipt.ExchRate = GetExchangeRate(receipt.CurncyCode, receipt.TransDate);
}

template <class T> static void WorkOutCash(T &cash) {
  if (cash.TransDate.empty()) cash.TransDate = Today();
  if (const auto counter = Find<CounterVc>(cash.CounterCode))
    FillIn(cash.CounterName, decltype(cash.CounterName)(counter->Name));
  if (const auto customer = Find<CustVc>(cash.CustCode); customer && cash.Addr0.empty()) TakeAddressee(*customer, cash);
}
void WorkOutUnsent(CashInVc &cash, const SentFields &) { WorkOutCash(cash); }
void WorkOutUnsent(CashOutVc &cash, const SentFields &) { WorkOutCash(cash); }
