#include "exchange/bank/incomingreceipts.h"

#include "database/records/imports.h"
#include "exchange/import/import.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/numbers.h"
#include "messages/BankFiles.h"
#include "messages/Import.h"
#include "registers/OpenInvVc.h"

#include <algorithm>
#include <iterator>

namespace bank {

// Who has been offered one may pay a little less than he should, and keeps the rest as his discount.
m4val IncomingReceipts::cashDiscount(const InvoiceVc &invoice, const Payment &payment) {
  constexpr int mostMissing = 5;
  if (invoice.CashDiscPrc.isZero()) return 0;
  const auto open = Find<OpenInvVc>(invoice.SerNr);
  const m4val owed = open->OpenVal - settled_[invoice.SerNr];
  m4val expected = owed;
  if (payment.paid <= open->RebDate) expected -= M4ValRound(M4ValPercentOf(invoice.CashDiscPrc, owed), 0);
  return expected - payment.amount > mostMissing ? 0 : std::max(owed - payment.amount, m4val());
}

void IncomingReceipts::add(const Head &head, const Payment &payment) {
  constexpr std::size_t mostPayments = 60;
  isEmpty_ = false;
  sum_ += payment.amount;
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

void IncomingReceipts::compareSum(const std::optional<m4val> &told) {
  const m4val sum = std::exchange(sum_, {});
  if (told && *told != sum) otherSums_.add(importFile.lineNumber());
}

using Row = ReceiptVc::Row;

static std::vector<Row> PaymentsIn(const ReceiptVc &receipt) {
  std::vector<Row> rows;
  std::ranges::copy_if(RowsOf(receipt), std::back_inserter(rows),
                       [](const Row &row) { return row.RowKind == ReceiptRow::payment; });
  return rows;
}

// The user has corrected or completed whose some of the earlier ones were.
static bool AreTheSame(const std::vector<Row> &payments, const std::vector<Row> &earlier) {
  bool hasSameInvoice = false;
  const auto isSame = [&](const Row &row, const Row &before) {
    hasSameInvoice |= row.CustCode.empty() || (row.InvNr == before.InvNr && row.CustCode == before.CustCode);
    return row.PaidDate == before.PaidDate && row.RecVal == before.RecVal;
  };
  return std::ranges::equal(payments, earlier, isSame) && hasSameInvoice;
}

// Of a file that was imported before. But a customer may also have paid twice, so it is stored, and the user decides.
bool IncomingReceipts::isLikeEarlierOne() const {
  const std::vector<Row> payments = PaymentsIn(*receipt_);
  for (auto &other : Walk(ReceiptVc::By::TransDate, receipt_->TransDate))
    if (!stored_.contains(other->SerNr) && AreTheSame(payments, PaymentsIn(*other))) return true;
  return false;
}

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
  if (isLikeEarlierOne()) repeated_.add(receipt_->SerNr);
  InsertRecordUnchecked(receipt_);
  stored_.insert(receipt_->SerNr);
  ShowImported(IntToText(receipt_->SerNr));
}

void IncomingReceipts::finish() {
  store();
  withoutInvoice_.tell(msg::PaymentsWithoutInvoice);
  unread_.tell(msg::LinesNotRead);
  otherSums_.tell(msg::SumsDiffer);
  withoutNumber_.tell(msg::LinesWithoutNumber);
  repeated_.tell(msg::ReceiptsRepeated);
  if (isEmpty_) TellAtImportEnd(msg::NothingToImport);
}

} // namespace bank
