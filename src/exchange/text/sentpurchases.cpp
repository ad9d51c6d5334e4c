#include "exchange/text/sentpurchases.h"

#include "core/date.h"
#include "database/records/imports.h"
#include "exchange/text/unsent.h"
#include "ledger/money/lookups.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/purchaseorders.h"

namespace {

// A document that is sent again is as its sender has read it: what is empty there was emptied.
template <class T> bool IsSentAgain(const T &document) {
  const auto stored = document.SerNr == -1 ? Record<T>() : Find<T>(document.SerNr);
  return stored && stored->VECode == document.VECode;
}

// ---- purchase orders ------------------------------------------------------------------------------------------------

// Amounts that were sent without a currency are in home currency, also for a supplier who has another one.
Record<POVc> TypedFor(const SupplierVc &supplier, const POVc &order, const SentFields &sent) {
  auto typed = NewRecord<POVc>();
  typed->SerNr = order.SerNr;
  if (sent.has(&POVc::TransDate)) typed->TransDate = order.TransDate;
  TakeSupplier(*typed, supplier);
  const bool hasAmounts = std::ranges::any_of(
      RowsOf(order), [](const POVc::Row &row) { return !row.Price.isBlank() || !row.Sum.isBlank(); });
  if (!sent.has(&POVc::CurncyCode) && hasAmounts) typed->CurncyCode.clear();
  return typed;
}

// A price is for as many units, and for such packs, as the supplier has; but a sum that was sent may say otherwise.
void WorkOutItem(const POVc &order, POVc::Row &row) {
  const auto item = Find<ItemVc>(row.ItemCode);
  if (!item) return;
  POVc::Row typed = row;
  TakeItem(typed, order, *item);
  FillIn(row.VEItemCode, typed.VEItemCode);
  FillIn(row.Comment, typed.Comment);
  FillIn(row.VATCode, typed.VATCode);
  if (row.Price.isBlank() && row.Sum.isBlank()) row.Price = typed.Price;
  POVc::Row priced = row;
  FillIn(priced.PriceUnit, typed.PriceUnit);
  FillIn(priced.UnitFactor, typed.UnitFactor);
  WorkOutRow(priced);
  if (row.Sum.isBlank() || priced.Sum == row.Sum) row = priced;
}

} // namespace

void WorkOutUnsent(POVc &order, const SentFields &sent) {
  if (IsSentAgain(order)) return;
  if (const auto supplier = Find<SupplierVc>(order.VECode))
    TakeUnsentFields(order, *TypedFor(*supplier, order, sent), sent);
  if (order.TransDate.empty()) order.TransDate = Today();
  for (POVc::Row &row : RowsOf(order)) {
    if (row.RowKind == 0) row.RowKind = 1;
    if (row.RowKind == 1 && !row.ItemCode.empty()) WorkOutItem(order, row);
  }
}

// ---- purchase invoices ----------------------------------------------------------------------------------------------

namespace {

// The account brings its name, and its VAT code unless the invoice is right without.
void WorkOutRows(PurchInvVc &invoice) {
  RecalcPurchaseInvoiceVat(invoice);
  const bool balances = PurchaseInvoiceDifference(invoice).isZero();
  for (PurchInvVc::Row &row : RowsOf(invoice)) {
    const auto account = Counts(row) ? Find<AccountVc>(row.Account) : Record<AccountVc>();
    if (!account) continue;
    FillIn(row.Comment, decltype(row.Comment)(account->Comment));
    if (!balances) FillIn(row.VATCode, VatCodeFor(invoice, account->VATCode));
  }
}

// The terms say when it is to be paid, and less what.
void WorkOutTerms(PurchInvVc &invoice, const SentFields &sent) {
  PurchInvVc byTerms = invoice;
  TakeNewTerms(byTerms, {});
  if (!sent.has(&PurchInvVc::InvType)) invoice.InvType = byTerms.InvType;
  if (!sent.has(&PurchInvVc::DueDate)) invoice.DueDate = byTerms.DueDate;
  if (sent.has(&PurchInvVc::DiscDate) || sent.has(&PurchInvVc::DiscSum)) return;
  invoice.DiscDate = byTerms.DiscDate;
  invoice.DiscSum = byTerms.DiscSum;
}

} // namespace

// An approved invoice that an import brings was worked out, and posted, where it comes from.
void WorkOutUnsent(PurchInvVc &invoice, const SentFields &sent) {
  const auto supplier = Find<SupplierVc>(invoice.VECode);
  const bool isPosted = textImportRuns && invoice.OKFlag;
  if (!isPosted && supplier && !IsSentAgain(invoice)) {
    auto typed = NewRecord<PurchInvVc>();
    typed->SerNr = invoice.SerNr;
    typed->CredInv = invoice.CredInv; // also from the row that names it
    if (sent.has(&PurchInvVc::InvDate)) typed->InvDate = typed->TransDate = invoice.InvDate;
    if (sent.has(&PurchInvVc::PayToCode)) typed->PayToCode = invoice.PayToCode;
    TakeSupplier(*typed, *supplier);
    TakeUnsentFields(invoice, *typed, sent);
    WorkOutRows(invoice);
    WorkOutTerms(invoice, sent);
  }
  if (!invoice.CurncyCode.empty() && invoice.ExchRate.isZero()) TakeRate(invoice);
}
