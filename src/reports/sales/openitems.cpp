#include "reports/sales/openitems.h"

#include "ledger/money/amounts.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "registers/CustHistVc.h"
#include "registers/OpenInvVc.h"
#include "reports/sales/invoices.h"

#include <map>
#include <set>

namespace {

// Each once, though the history has it for every day on which it has payments.
template <class History> std::vector<Record<ReceiptVc>> ReceiptsIn(History history, const tLongDate &day) {
  std::vector<Record<ReceiptVc>> receipts;
  std::set<std::int32_t> seen;
  for (auto &entry : history)
    if (IsPostedBy(day, entry->TransDate) && seen.insert(entry->DocNr).second)
      receipts.push_back(Find<ReceiptVc>(entry->DocNr));
  return receipts;
}

// A credit note takes from the invoice that it credits, and stands for itself when there is none. Payments count wherever
// they were entered, also before the day of the invoice.
m4val OpenAmountOn(const tLongDate &day, const InvoiceVc &invoice) {
  const bool isCash = invoice.InvType == InvoiceKind::cash;
  const bool isItem = !isCash && !(IsCreditNote(invoice) && Exists<InvoiceVc>(invoice.CredInv));
  m4val amount = isItem && invoice.OKFlag && IsPostedBy(day, invoice.TransDate) ? Signed(invoice.Total, invoice) : 0;
  for (const Settlement &settlement : SettlementsOf(invoice, day))
    if (settlement.isReceipt || !isCash) amount -= settlement.amount;
  return amount;
}

std::map<std::string, OpenItem> PaidOnAccount(std::string_view customer, const tLongDate &day) {
  std::map<std::string, OpenItem> byCurrency;
  for (const auto &receipt : ReceiptsIn(Walk(CustHistVc::By::OnAcc, NoInvoice, HistoryEntry::receipt, customer), day))
    for (const ReceiptVc::Row &row : receipt.rows()) {
      if (!Counts(row) || row.InvNr != NoInvoice || row.CustCode != customer) continue;
      OpenItem &item = byCurrency[receipt->CurncyCode.str()];
      item.currency = receipt->CurncyCode;
      item.amount -= row.RecVal;
      item.home -= MultiplyByRate(row.RecVal, receipt->ExchRate);
    }
  return byCurrency;
}

} // namespace

std::vector<OpenItem> OpenItemsOf(std::string_view customer, const tLongDate &day) {
  std::vector<OpenItem> items;
  const auto add = [&](const Record<InvoiceVc> &invoice, const tLongDate &due, const m4val &amount) {
    if (invoice && !amount.isZero())
      items.push_back({invoice, due, invoice->CurncyCode, amount, MultiplyByRate(amount, invoice->ExchRate)});
  };
  if (day.empty())
    for (auto &open : Walk(OpenInvVc::By::CustCode, customer).breakable())
      add(Find<InvoiceVc>(open->InvNr), open->DueDate, open->OpenVal);
  else
    for (auto &invoice : Walk(InvoiceVc::By::CustCode, customer).breakable())
      add(invoice, invoice->PayDate, OpenAmountOn(day, *invoice));

  for (const auto &[currency, item] : PaidOnAccount(customer, day))
    if (!item.amount.isZero()) items.push_back(item);
  return items;
}

std::vector<Settlement> SettlementsOf(const InvoiceVc &invoice, const tLongDate &day) {
  std::vector<Settlement> settlements;
  for (auto &entry : Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::invoice)) {
    if (entry->DocNr == invoice.SerNr || !IsPostedBy(day, entry->TransDate)) continue;
    if (const auto note = Find<InvoiceVc>(entry->DocNr); IsCreditNote(*note))
      settlements.push_back({false, note->SerNr, note->InvDate, note->Total, note->ExchRate});
  }
  for (const auto &receipt : ReceiptsIn(Walk(CustHistVc::By::IVKey, invoice.SerNr, HistoryEntry::receipt), day)) {
    m4val paid = m4val::blank();
    for (const ReceiptVc::Row &row : receipt.rows())
      if (Counts(row) && row.InvNr == invoice.SerNr) paid += row.RecVal;
    if (!paid.isBlank()) settlements.push_back({true, receipt->SerNr, receipt->TransDate, paid, receipt->ExchRate});
  }
  return settlements;
}
