// Splits a payment without an invoice number over the open invoices of the customer: first credit notes, then interest
// invoices, then all others.
#include "ledger/money/homecurrency.h"
#include "modules/sales/door.h"
#include "modules/sales/receipts.h"
#include "registers/OpenInvVc.h"
#include "values/InvoiceKind.h"

#include <algorithm>
#include <vector>

namespace {

struct Part {
  std::int32_t invoice;
  m4val amount;
};

std::vector<Part> SpreadOverInvoices(const ReceiptVc &receipt, const ReceiptVc::Row &payment) {
  std::vector<Part> credits, interest, others;
  for (const auto &open : Walk(OpenInvVc::By::CustCode, payment.CustCode)) {
    const Part part = {open->InvNr, AmountLeftOpen(receipt, open->InvNr)};
    if (!IsSameCurrency(open->CurncyCode, receipt.CurncyCode) || part.amount.isZero()) continue;
    (part.amount.isNegative() ? credits : open->InvType == InvoiceKind::interest ? interest : others).push_back(part);
  }
  m4val left = payment.RecVal;
  std::vector<Part> parts = credits;
  for (const Part &credit : credits) left -= credit.amount;
  for (const auto *due : {&interest, &others}) {
    for (const Part &invoice : *due) {
      if (M4ValSign(left) <= 0) break;
      parts.push_back({invoice.invoice, M4ValMin(left, invoice.amount)});
      left -= parts.back().amount;
    }
  }
  // What the customer has paid too much is added to the last invoice.
  if (!left.isZero() && !parts.empty()) parts.push_back({parts.back().invoice, left});
  return parts;
}

} // namespace

m4val AmountLeftOpen(const ReceiptVc &receipt, std::int32_t invoice) {
  const auto open = Find<OpenInvVc>(invoice);
  if (!open) return m4val::blank();
  m4val left = open->OpenVal;
  for (const ReceiptVc::Row &row : RowsOf(receipt))
    if (Counts(row) && row.InvNr == invoice) left -= row.RecVal;
  return left;
}

void SpreadPayments(ReceiptVc &receipt) {
  for (int i = 0; i < static_cast<int>(RowsOf(receipt).size()); i++) {
    ReceiptVc::Row row = RowsOf(receipt)[i];
    if (!Counts(row) || row.RowKind != ReceiptRow::payment || row.InvNr != NoInvoice || row.RecVal.isZero()) continue;
    const auto parts = SpreadOverInvoices(receipt, row);
    if (parts.empty()) continue; // no invoice is open: the amount stays on account
    RemoveRow(receipt, i);
    row.DaysLate = 0;
    row.Typed = 0; // the user has not typed the amounts of the parts
    for (const Part &part : parts) {
      row.InvNr = part.invoice;
      row.RecVal = part.amount;
      MatRowInsert(ReceiptVc::number, &receipt, i++, &row);
    }
    i--;
  }
}

std::span<const RecordWork> ReceiptWorks() {
  static const RecordWork works[] = {{CreateFrom::receiptSplit, SpreadPayments}};
  return works;
}
