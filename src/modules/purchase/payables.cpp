#include "modules/purchase/payables.h"

#include "blocks/ObjTypeCheckBlock.h"
#include "blocks/PurchAccBlock.h"
#include "ledger/books/inbooks.h"
#include "ledger/money/amounts.h"
#include "modules/purchase/purchaseinvoices.h"
#include "modules/purchase/supplierpayments.h"
#include "modules/purchase/supplierstatistics.h"
#include "registers/SuppHistVc.h"
#include "values/PurchaseInvoiceKind.h"

#include <algorithm>

m4val ChangeOpenAmount(PurchInvVc &invoice, const m4val &amount) {
  const m4val change = ChangeOpen(invoice.RestVal, amount, invoice.ExchRate);
  invoice.Settled = invoice.RestVal.isZero();
  return change;
}

Str<10> PayablesAccount(const PurchInvVc &invoice) {
  return invoice.CredAccount.empty() ? Settings<PurchAccBlock>().CredAcc : invoice.CredAccount;
}

m4val Signed(const m4val &amount, const PurchInvVc &invoice) { return IsCreditNote(invoice) ? -amount : amount; }

bool IsSetOff(const PurchInvVc &invoice) {
  return NamesCreditedInvoice(invoice) && (invoice.RestVal.isZero() || CreditedInvoice(invoice));
}

m4val OpenedBy(const PurchInvVc &invoice) {
  return invoice.InvType == PurchaseInvoiceKind::cash || IsSetOff(invoice) ? 0 : Signed(invoice.InvTotal, invoice);
}

std::vector<Settlement> SettlementsOf(const PurchInvVc &invoice, const tLongDate &day) {
  std::vector<Settlement> settlements;
  for (const auto &entry : Walk(SuppHistVc::By::VIKey, invoice.SerNr).within(tLongDate(), day)) {
    if (entry->HistKind == PurchaseHistory::payment) {
      const auto payment = Find<SuppPayVc>(entry->SerNr);
      settlements.push_back(
          {true, entry->SerNr, entry->TransDate, SumPaidOn(*payment, invoice.SerNr), payment->ExchRate});
    } else if (entry->SerNr != invoice.SerNr) {
      const auto note = Find<PurchInvVc>(entry->SerNr);
      settlements.push_back({false, entry->SerNr, entry->TransDate, note->InvTotal, invoice.ExchRate});
    }
  }
  return settlements;
}

bool IsCreditedWhole(const PurchInvVc &invoice) {
  m4val credited;
  for (const Settlement &settlement : SettlementsOf(invoice))
    if (!settlement.isReceipt) credited += settlement.amount;
  return !credited.isZero() && credited == invoice.InvTotal;
}

ObjectList ObjectsOfWhole(const PurchInvVc &invoice) {
  if (SettingsRows<ObjTypeCheckBlock>().empty()) return {}; // no account requires objects (such as cost centres)
  std::vector<ObjectList> ofRows;
  for (const PurchInvVc::Row &row : RowsOf(invoice))
    if (Counts(row) && !row.Sum.isZero()) ofRows.push_back(ExpandObjectList(row.Objects));
  return CombineObjects({CommonObjects(ofRows), invoice.Objects});
}

PostedDebt::PostedDebt(const PurchInvVc &invoice, const TransactionVc &transaction) : rate_(invoice.ExchRate) {
  if (rate_.isZero()) return; // home currency: there is nothing to convert
  left_ = OpenedBy(invoice);
  for (const Settlement &settlement : SettlementsOf(invoice)) {
    const std::int16_t source = settlement.isReceipt ? SourceType::supplierPayment : SourceType::purchaseInvoice;
    // When a payment or credit note is posted again, its own earlier posting must not lower the debt.
    const bool isItself = source == transaction.SourceType && settlement.number == transaction.Number;
    if (isItself) continue;
    const bool isThere = settlement.isReceipt ? IsInBooks(*Find<SuppPayVc>(settlement.number), source)
                                              : IsInBooks(*Find<PurchInvVc>(settlement.number), source);
    if (isThere) left_ -= settlement.amount;
  }
}

m4val PostedDebt::take(const m4val &amount) { return -ChangeOpen(left_, -amount, rate_); }

std::map<std::string, PaidOnAccount> PaidAhead(const Str<20> &supplier, const tLongDate &day) {
  std::map<std::string, PaidOnAccount> byCurrency;
  for (const auto &entry : Walk(SuppHistVc::By::OnAcc, supplier, -1, PurchaseHistory::payment)) {
    if (!IsPostedBy(day, entry->TransDate)) continue;
    const auto payment = Find<SuppPayVc>(entry->SerNr);
    PaidOnAccount &paid = byCurrency[payment->CurncyCode.str()];
    for (const SuppPayVc::Row &row : payment.rows())
      if (Counts(row) && IsOnAccount(row) && row.VECode == supplier) paid.add(row.Sum, payment->ExchRate);
  }
  return byCurrency;
}

PaidOnAccount PostedOnAccount(const Str<20> &supplier, const SuppPayVc &payment) {
  PaidOnAccount paid;
  if (payment.CurncyCode.empty()) return paid; // home currency: there is no exchange gain to work out
  const auto isThere = FoundBy(payment);
  for (const auto &entry : Walk(SuppHistVc::By::OnAcc, supplier, -1, PurchaseHistory::payment)) {
    const auto other = Find<SuppPayVc>(entry->SerNr);
    if (!isThere(*other) || other->CurncyCode != payment.CurncyCode) continue;
    const bool wasCleared = other->OKFlag && WasClearedAway(*other, SourceType::supplierPayment);
    // Finds the amounts that were posted: for each payment row without an invoice, the ledger transaction has a row on
    // PrepayAcc, in the same order.
    const auto transaction = Find<TransactionVc>(SourceType::supplierPayment, other->SerNr);
    auto posted = transaction.rows().begin();
    const auto isOnAccount = [](const TransactionVc::Row &row) {
      return row.Account == Settings<PurchAccBlock>().PrepayAcc;
    };
    for (const SuppPayVc::Row &row : other.rows()) {
      if (!Counts(row) || !IsOnAccount(row) || row.Sum.isZero()) continue;
      if (wasCleared) {
        if (row.VECode == supplier) paid.add(row.Sum, other->ExchRate);
        continue;
      }
      posted = std::find_if(posted, transaction.rows().end(), isOnAccount);
      if (posted == transaction.rows().end()) break;
      if (row.VECode == supplier) paid.amount += row.Sum, paid.home += posted->Debit - posted->Credit;
      ++posted;
    }
  }
  return paid;
}
