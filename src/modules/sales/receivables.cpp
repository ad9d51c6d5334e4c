#include "modules/sales/receivables.h"

#include "ledger/books/posting.h"
#include "ledger/money/amounts.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"

#include <set>

namespace {

m4val PaidBy(const ReceiptVc &receipt, std::int32_t invoice) {
  m4val sum;
  for (const ReceiptVc::Row &row : RowsOf(receipt))
    if (Counts(row) && row.InvNr == invoice) sum += row.RecVal;
  return sum;
}

} // namespace

PostedClaim::PostedClaim(const InvoiceVc &invoice, const TransactionVc &transaction) : rate_(invoice.ExchRate) {
  if (rate_.isZero()) return; // nothing is rounded, so it does not matter what is left
  // A credit note has been used up by the invoice that it credits.
  if (!IsPaidAtOnce(invoice) && !CreditedInvoice(invoice))
    left_ = IsCreditNote(invoice) ? -invoice.Total : invoice.Total;
  std::set<std::pair<std::int16_t, std::int32_t>> known = {{SourceType::invoice, invoice.SerNr},
                                                           {transaction.SourceType, transaction.Number}};
  for (const auto &entry : Walk(CustHistVc::By::IVKey, invoice.SerNr)) {
    const bool isReceipt = entry->EntryKind == HistoryEntry::receipt;
    const std::int16_t source = isReceipt ? SourceType::receipt : SourceType::invoice;
    if (!known.emplace(source, entry->DocNr).second || !Exists<TransactionVc>(source, entry->DocNr)) continue;
    left_ -= isReceipt ? PaidBy(*Find<ReceiptVc>(entry->DocNr), invoice.SerNr) : Find<InvoiceVc>(entry->DocNr)->Total;
  }
}

m4val PostedClaim::take(const m4val &amount) { return -ChangeOpen(left_, -amount, rate_); }
