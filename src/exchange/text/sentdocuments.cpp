#include "exchange/text/sentdocuments.h"

#include "database/records/imports.h"
#include "exchange/text/unsent.h"
#include "ledger/money/prices.h"
#include "ledger/typing/businesscalls.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "registers/CounterVc.h"

namespace {

// ---- the header -----------------------------------------------------------------------------------------------------

template <class T> bool HasAmounts(const T &document) {
  return std::ranges::any_of(RowsOf(document),
                             [](const auto &row) { return !row.Price.isBlank() || !row.Sum.isBlank(); });
}

// As the document would be if somebody had only typed its customer, on the day that it has. Amounts that were sent without
// a currency are in home currency, also for a customer who has another one.
template <class T> Record<T> TypedFor(const CustVc &customer, const T &document, const SentFields &sent) {
  auto typed = NewRecord<T>();
  if (sent.has(DateField<T>())) (*typed).*DateField<T>() = document.*DateField<T>();
  TakeCustomer(customer, *typed);
  if (!sent.has(&T::CurncyCode) && HasAmounts(document)) typed->CurncyCode.clear();
  return typed;
}

// ---- rows -----------------------------------------------------------------------------------------------------------

// A sum that was sent may have been made without it.
template <class Row> void TakePriceUnit(Row &row, const ItemVc &item) {
  if (!row.PriceUnit.isBlank()) return;
  const m4val sum = row.Sum;
  row.PriceUnit = item.PriceQty;
  if (!sum.isBlank() && PriceOf(row.Quant, row) != sum) row.PriceUnit = m4val::blank();
}

template <class T> void WorkOutRow(T &document, int place) {
  auto &row = RowsOf(document)[place];
  if (row.RowKind == 0 && !row.ArtCode.empty()) row.RowKind = SalesRow::item;
  if (row.RowKind != SalesRow::item || row.ArtCode.empty()) return;
  const ItemPrice found = LookupItemPrice(row.ArtCode, row.Quant, TermsOf(document), row.Price, row.vRebate);
  if (!found.item) return;
  const bool isPriced = !row.Price.isBlank() || !row.Sum.isBlank();
  if (!isPriced) {
    row.Price = found.price;
    row.vRebate = found.discount;
  }
  TakePriceUnit(row, *found.item);
  FillIn(row.Spec, decltype(row.Spec)(found.text));
  FillIn(row.VATCode, VatCodeIn(document, found.vatCode));
  FillIn(row.SalesAcc, found.salesAccount);
  FillIn(row.Objects, decltype(row.Objects)(found.item->Objects));
  FillIn(row.RowCost, found.cost);
  if constexpr (requires { row.Recipe; }) FillIn(row.Recipe, RecipeOfSale(*found.item));
  if (!isPriced && found.byRule) ApplyRowPercentageRule(T::number, &document, place);
  auto &priced = RowsOf(document)[place]; // in a client the rows are new ones now
  if (priced.Sum.isBlank()) SetSum(priced);
  SetMargin(document, priced);
}

// A document that is sent again is as its sender has read it: what is empty there was emptied.
template <class T> void WorkOut(T &document, const SentFields &sent) {
  const auto stored = document.SerNr == -1 ? Record<T>() : Find<T>(document.SerNr);
  const auto customer = Find<CustVc>(document.CustCode);
  if (customer && !(stored && stored->CustCode == document.CustCode))
    TakeUnsentFields(document, *TypedFor(*customer, document, sent), sent);
  if ((document.*DateField<T>()).empty()) document.*DateField<T>() = Today();
  if (!sent.has(&T::ExchRate)) TakeRate(document);
  const auto before = stored.rows();
  for (int place = 0; place < std::ssize(RowsOf(document)); place++) {
    const auto &row = RowsOf(document)[place];
    const bool wasStoredSo = place < std::ssize(before) && before[place].ArtCode == row.ArtCode &&
                             before[place].Price == row.Price && before[place].RowKind == row.RowKind;
    if (!wasStoredSo) WorkOutRow(document, place);
  }
}

} // namespace

void WorkOutUnsent(QTVc &quotation, const SentFields &sent) { WorkOut(quotation, sent); }
void WorkOutUnsent(OrderVc &order, const SentFields &sent) { WorkOut(order, sent); }

// An approved invoice that an import brings was worked out, and posted, where it comes from.
void WorkOutUnsent(InvoiceVc &invoice, const SentFields &sent) {
  if (!textImportRuns || !invoice.OKFlag) return WorkOut(invoice, sent);
  if (!invoice.CurncyCode.empty() && invoice.ExchRate.isZero()) TakeRate(invoice);
}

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
