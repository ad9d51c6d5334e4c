#include "modules/purchase/payables.h"

#include "blocks/PurchAccBlock.h"
#include "ledger/money/amounts.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/SuppHistVc.h"

m4val ChangeOpenAmount(PurchInvVc &invoice, const m4val &amount) {
  const m4val change = ChangeOpen(invoice.RestVal, amount, invoice.ExchRate);
  invoice.Settled = invoice.RestVal.isZero();
  return change;
}

Str<10> PayablesAccount(const PurchInvVc &invoice) {
  return invoice.CredAccount.empty() ? Settings<PurchAccBlock>().CredAcc : invoice.CredAccount;
}

PostedDebt::PostedDebt(const PurchInvVc &invoice, const TransactionVc &transaction) : rate_(invoice.ExchRate) {
  if (rate_.isZero()) return; // nothing is rounded, so it does not matter what is left
  // A credit note has been used up by the invoice that it credits.
  if (invoice.InvType != PurchaseInvoiceKind::cash && !CreditedInvoice(invoice))
    left_ = IsCreditNote(invoice) ? -invoice.InvTotal : invoice.InvTotal;
  for (const auto &entry : Walk(SuppHistVc::By::VIKey, invoice.SerNr)) {
    const bool isPayment = entry->HistKind == PurchaseHistory::payment;
    const std::int16_t source = isPayment ? SourceType::supplierPayment : SourceType::purchaseInvoice;
    if (source == transaction.SourceType && entry->SerNr == transaction.Number) continue;
    if (!Exists<TransactionVc>(source, entry->SerNr)) continue;
    if (isPayment)
      left_ -= SumPaidOn(*Find<SuppPayVc>(entry->SerNr), invoice.SerNr);
    else if (entry->SerNr != invoice.SerNr)
      left_ -= Find<PurchInvVc>(entry->SerNr)->InvTotal;
  }
}

m4val PostedDebt::take(const m4val &amount) { return -ChangeOpen(left_, -amount, rate_); }
