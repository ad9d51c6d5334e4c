#include "exchange/bank/incomingreceipts.h"

#include "database/records/imports.h"
#include "exchange/import/import.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/numbers.h"
#include "registers/OpenInvVc.h"

namespace bank {

// Who has been offered one may pay a little less than he should, and keeps the rest as his discount.
m4val IncomingReceipts::cashDiscount(const InvoiceVc &invoice, const Payment &payment) {
  constexpr int mostMissing = 5;
  if (invoice.CashDiscPrc.isZero()) return 0;
  const auto open = Find<OpenInvVc>(invoice.SerNr);
  const m4val owed = open->OpenVal - settled_[invoice.SerNr];
  m4val expected = owed;
  if (payment.paid <= open->RebDate) expected -= M4ValRound(M4ValRound(M4ValDiv100(owed * invoice.CashDiscPrc), 2), 0);
  return expected - payment.amount > mostMissing ? 0 : std::max(owed - payment.amount, m4val());
}

void IncomingReceipts::add(const Head &head, const Payment &payment) {
  constexpr std::size_t mostPayments = 60;
  isEmpty_ = false;
  if (payment.amount.isZero()) return;
  if (head.booked != receipt_->TransDate || head.mode != receipt_->PayMode || lines_.size() == mostPayments) store();
  if (lines_.empty()) {
    receipt_ = NewRecord<ReceiptVc>();
    receipt_->TransDate = head.booked;
    receipt_->PayMode = head.mode;
    receipt_->Comment = head.text;
    receipt_->ExchRate = head.rate;
  }
  lines_.push_back(importFile.lineNumber());

  const auto invoice = payment.customer ? Record<InvoiceVc>() : Find<InvoiceVc>(payment.invoice);
  if (!invoice && !payment.customer) withoutInvoice_.add(importFile.lineNumber());
  ReceiptVc::Row row{.RowKind = ReceiptRow::payment,
                     .InvNr = payment.invoice,
                     .PaidDate = payment.paid,
                     .CustCode = payment.customer.value_or(invoice->CustCode),
                     .RecVal = payment.amount,
                     .DaysLate = -1,
                     .Spec = payment.text.value_or(invoice->Addr0.str())};
  AddRow(*receipt_, row);
  row.RowKind = ReceiptRow::discount;
  row.RecVal = cashDiscount(*invoice, payment);
  if (!row.RecVal.isZero()) AddRow(*receipt_, row);
  settled_[payment.invoice] += payment.amount + row.RecVal;
}

void IncomingReceipts::leaveOutLine() { unread_.add(importFile.lineNumber()); }

// Unchecked: a payment whose invoice is not known has come all the same, and the user completes it.
void IncomingReceipts::store() {
  const std::vector<std::int64_t> lines = std::exchange(lines_, {});
  if (lines.empty()) return;
  receipt_->SerNr = NextSerialNumber(ReceiptVc::number, receipt_->TransDate);
  if (receipt_->SerNr == -1) {
    for (const std::int64_t line : lines) withoutNumber_.add(line);
    return;
  }
  SumRows(*receipt_);
  InsertRecordUnchecked(receipt_);
  ShowImported(IntToText(receipt_->SerNr));
}

void IncomingReceipts::finish() {
  store();
  withoutInvoice_.tell(msg::PaymentsWithoutInvoice);
  unread_.tell(msg::LinesNotRead);
  withoutNumber_.tell(msg::LinesWithoutNumber);
  if (isEmpty_) TellAtImportEnd(msg::NothingInBankFile);
}

} // namespace bank
