#include "modules/sales/receivables.h"

#include "blocks/ObjTypeCheckBlock.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/books/entries.h"
#include "ledger/books/inbooks.h"
#include "ledger/books/posting.h"
#include "ledger/money/amounts.h"
#include "ledger/money/homecurrency.h"
#include "modules/sales/paiddown.h"
#include "modules/sales/receipts.h"
#include "modules/sales/rowobjects.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"

#include <algorithm>
#include <map>
#include <set>

namespace {

// Returns each receipt only once, although the history can have several entries for it.
template <class History> std::vector<Record<ReceiptVc>> ReceiptsIn(History history, const tLongDate &day) {
  std::vector<Record<ReceiptVc>> receipts;
  std::set<std::int32_t> seen;
  for (auto &entry : history)
    if (IsPostedBy(day, entry->TransDate) && seen.insert(entry->DocNr).second)
      receipts.push_back(Find<ReceiptVc>(entry->DocNr));
  return receipts;
}

auto ReceiptsOnAccount(std::string_view customer, const tLongDate &day = {}) {
  return ReceiptsIn(Walk(CustHistVc::By::OnAcc, NoInvoice, HistoryEntry::receipt, customer), day);
}

void AddOnAccount(PaidInAdvance &money, const ReceiptVc &receipt, std::string_view customer) {
  for (const ReceiptVc::Row &row : RowsOf(receipt))
    if (Counts(row) && row.InvNr == NoInvoice && row.CustCode == customer)
      money.add({receipt.TransDate, receipt.SerNr, row.RecVal, receipt.ExchRate});
}

std::vector<PaymentOfInvoice> PaymentsIn(const std::vector<Record<ReceiptVc>> &receipts, auto isAsked) {
  std::vector<PaymentOfInvoice> payments;
  for (const auto &receipt : receipts)
    for (const ReceiptVc::Row &row : receipt.rows())
      if (Counts(row) && row.RowKind == ReceiptRow::payment && !row.RecVal.isZero() && isAsked(*receipt, row))
        payments.push_back({row.PaidDate, row.RecVal});
  std::ranges::stable_sort(payments, {}, &PaymentOfInvoice::day);
  return payments;
}

} // namespace

m4val OpenedBy(const InvoiceVc &invoice) {
  if (IsPaidAtOnce(invoice) || CreditedInvoice(invoice)) return 0;
  return Signed(invoice.Total, invoice);
}

std::vector<Settlement> SettlementsOf(const InvoiceVc &invoice, const tLongDate &day) {
  std::vector<Settlement> settlements;
  for (auto &entry : Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::invoice)) {
    if (entry->DocNr == invoice.SerNr || !IsPostedBy(day, entry->TransDate)) continue;
    if (const auto note = Find<InvoiceVc>(entry->DocNr); IsCreditNote(*note))
      settlements.push_back({false, note->SerNr, note->InvDate, note->Total, note->ExchRate});
  }
  for (const auto &receipt : ReceiptsIn(Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::receipt), day)) {
    Settlement taken = {true, receipt->SerNr, receipt->TransDate, m4val::blank(), receipt->ExchRate};
    for (const ReceiptVc::Row &row : receipt.rows()) {
      if (!Counts(row) || row.InvNr != invoice.SerNr) continue;
      taken.amount += row.RecVal;
      if (row.RowKind == ReceiptRow::writeOff) taken.writtenOff += row.RecVal;
    }
    if (!taken.amount.isBlank()) settlements.push_back(taken);
  }
  return settlements;
}

m4val SettledBy(const std::vector<Settlement> &settlements, const InvoiceVc &invoice) {
  m4val sum;
  for (const Settlement &one : settlements)
    if (one.isReceipt || invoice.InvType != InvoiceKind::cash) sum += one.amount;
  return sum;
}

Uncredited LessCreditNotes(const InvoiceVc &invoice) {
  Uncredited left = {invoice.Total, invoice.VATSum, invoice.RoundOff};
  for (const auto &entry : Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::invoice)) {
    const auto note = entry->DocNr == invoice.SerNr ? Record<InvoiceVc>() : Find<InvoiceVc>(entry->DocNr);
    if (!note || !IsCreditNote(*note)) continue;
    left.total -= note->Total;
    left.vat -= note->VATSum;
    left.roundOff -= note->RoundOff;
  }
  return left;
}

bool CreditsTooMuch(const InvoiceVc &draft) {
  const auto credited = CreditedInvoice(draft);
  if (!credited) return false;
  const Uncredited left = LessCreditNotes(*credited);
  const PaidInvoice taken = {.number = credited->SerNr,
                             .total = credited->Total,
                             .open = left.total - left.roundOff,
                             .paid = draft.Total - draft.RoundOff};
  return taken.isTooMuch() && (taken.open.isZero() || !IsOnlyRounding(taken.paid - taken.open));
}

std::vector<PaymentOfInvoice> PaymentsOf(const InvoiceVc &invoice) {
  return PaymentsIn(ReceiptsIn(Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::receipt), {}),
                    [&](const ReceiptVc &, const ReceiptVc::Row &row) { return row.InvNr == invoice.SerNr; });
}

std::vector<PaymentOfInvoice> PaymentsOnAccount(std::string_view customer, std::string_view currency) {
  return PaymentsIn(ReceiptsOnAccount(customer), [&](const ReceiptVc &receipt, const ReceiptVc::Row &row) {
    return row.InvNr == NoInvoice && row.CustCode == customer && IsSameCurrency(receipt.CurncyCode, currency);
  });
}

std::vector<MoneyOnAccount> MoneyOnAccountOf(std::string_view customer, const tLongDate &day) {
  std::map<std::string, PaidInAdvance> byCurrency;
  for (const auto &receipt : ReceiptsOnAccount(customer, day))
    AddOnAccount(byCurrency[IsForeign(receipt->CurncyCode) ? receipt->CurncyCode.str() : ""], *receipt, customer);
  std::vector<MoneyOnAccount> left;
  for (const auto &[currency, money] : byCurrency)
    if (!money.left().amount.isZero()) left.push_back({currency, money.left().amount, money.left().home});
  return left;
}

PaidInAdvance MoneyOnAccountFor(const ReceiptVc &receipt, std::string_view customer) {
  PaidInAdvance money;
  const auto isThere = FoundBy(receipt);
  for (const auto &other : ReceiptsOnAccount(customer))
    if (other->CurncyCode == receipt.CurncyCode && isThere(*other)) AddOnAccount(money, *other, customer);
  return money;
}

ObjectList ObjectsOfClaim(const InvoiceVc &invoice) {
  const auto posted = Find<TransactionVc>(SourceType::invoice, invoice.SerNr);
  for (const TransactionVc::Row &row : posted.rows())
    if (Counts(row) && row.Account == invoice.ARAcc) return row.Objects;
  return Settings<SalesAccBlock>().ARObjects ? invoice.Objects.view() : "";
}

ObjectList ObjectsOfWhole(const InvoiceVc &invoice) {
  if (SettingsRows<ObjTypeCheckBlock>().empty()) return {}; // no account requires objects (such as cost centres)
  std::vector<ObjectList> ofRows;
  for (const InvoiceVc::Row &row : RowsOf(invoice))
    if (row.RowKind == SalesRow::item && !row.Sum.isZero()) ofRows.push_back(ObjectsOfRow(invoice, row));
  return CombineObjects({CommonObjects(ofRows), invoice.Objects});
}

PostedClaim::PostedClaim(const InvoiceVc &invoice, const TransactionVc &transaction) : rate_(invoice.ExchRate) {
  if (rate_.isZero()) return; // home currency: there is nothing to convert
  auto settlements = SettlementsOf(invoice);
  std::erase_if(settlements, [&](const Settlement &one) {
    const std::int16_t source = one.isReceipt ? SourceType::receipt : SourceType::invoice;
    const bool isItself = source == transaction.SourceType && one.number == transaction.Number;
    return isItself || !(one.isReceipt ? IsInBooks(*Find<ReceiptVc>(one.number), source)
                                       : IsInBooks(*Find<InvoiceVc>(one.number), source));
  });
  left_ = OpenedBy(invoice) - SettledBy(settlements, invoice);
}

m4val PostedClaim::take(const m4val &amount) { return -ChangeOpen(left_, -amount, rate_); }
