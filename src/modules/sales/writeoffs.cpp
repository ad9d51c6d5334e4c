// A job that writes off small or old remainders of invoices. It makes draft receipts, one for each currency. The
// amounts are written off when the user approves these receipts.
#include "core/userbreak.h"
#include "database/records/ranges.h"
#include "ledger/money/amounts.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/jobs.h"
#include "modules/sales/jobs.h"
#include "modules/sales/receipts.h"
#include "registers/OpenInvVc.h"

#include <map>

namespace {

constexpr std::size_t mostRows = 92; // in one receipt; must be even, as AddWriteOffRows() always adds two

// For each invoice, the amount that draft receipts will take off it when they are approved.
std::map<std::int32_t, m4val> AmountsOnDrafts() {
  std::map<std::int32_t, m4val> amounts;
  for (auto &receipt : Walk<ReceiptVc>().breakable()) {
    if (receipt->OKFlag) continue;
    for (const ReceiptVc::Row &row : receipt.rows())
      if (Counts(row)) amounts[row.InvNr] += row.RecVal;
  }
  return amounts;
}

bool IsAsked(const OpenInvVc &open, const RcVc &spec, const tLongDate &today) {
  const std::int32_t days = spec.SerFrom;
  const m4val &limit = spec.RcAmount1; // in home currency
  const auto isSmall = [&] { return MultiplyByRate(open.OpenVal, Find<InvoiceVc>(open.InvNr)->ExchRate) < limit; };
  return IsInRange(open.CustCode, spec.SelText1) && (days == -1 || DateDiffDays(today, open.DueDate) > days) &&
         (limit.isBlank() || isSmall());
}

void Begin(Record<ReceiptVc> &receipt, std::string_view currency) {
  receipt = NewRecord<ReceiptVc>();
  receipt->CurncyCode = currency;
  receipt->ExchRate = GetExchangeRate(currency, receipt->TransDate);
}

// Adds two rows for an invoice: a payment without an amount, which names the invoice, and the amount that is written
// off.
void AddWriteOffRows(ReceiptVc &receipt, const OpenInvVc &open, const m4val &amount) {
  ReceiptVc::Row row = {.RowKind = ReceiptRow::payment,
                        .InvNr = open.InvNr,
                        .PaidDate = receipt.TransDate,
                        .CustCode = open.CustCode,
                        .DaysLate = DaysLate(receipt.TransDate, open.DueDate),
                        .Spec = open.Addr0};
  AddRow(receipt, row);
  row.RowKind = ReceiptRow::writeOff;
  row.RecVal = amount;
  AddRow(receipt, row);
}

bool Store(Record<ReceiptVc> &receipt) {
  SumRows(*receipt);
  return StoreJobDocument(receipt);
}

} // namespace

void WriteOffOpenInvoices(const RcVc &spec) {
  const tLongDate today = Today();
  auto onDrafts = AmountsOnDrafts();
  if (userBreak) return;
  std::map<std::string, Record<ReceiptVc>> receipts; // by currency
  for (auto &open : Walk<OpenInvVc>().within(ParseIntRange(spec.SelText2)).breakable()) {
    const m4val left = open->OpenVal - onDrafts[open->InvNr];
    if (open->OpenVal <= 0 || left <= 0 || !IsAsked(*open, spec, today)) continue;
    Record<ReceiptVc> &receipt = receipts[open->CurncyCode.str()];
    const bool isFull = receipt.rows().size() == mostRows;
    if (isFull && !Store(receipt)) return;
    if (isFull || receipt.rows().empty()) Begin(receipt, open->CurncyCode);
    AddWriteOffRows(*receipt, *open, left);
  }
  for (auto &[currency, receipt] : receipts)
    if (!Store(receipt)) return;
}
