// Report 13: the receipts of the period with their rows, and at the end the sums by the account that they were posted
// to.
#include "texts/ReceiptJournal.h"
#include "blocks/SalesAccBlock.h"
#include "ledger/money/amounts.h"
#include "ledger/money/terms.h"
#include "modules/sales/receipts.h"
#include "reports/links.h"
#include "reports/sales/door.h"
#include "reports/sales/invoices.h"
#include "reports/subledgers/paymentjournal.h"
#include "texts/InvoiceJournal.h"
#include "texts/ReportWords.h"

using namespace texts::ReceiptJournal;
using texts::ReportWords::CashDiscount, texts::ReportWords::WriteOff;

namespace {

using namespace paymentJournal;
// Positions of the two columns that only this journal has. The others, such as `text`, `date` and
// `amount`, come from paymentJournal.
constexpr int invoice = 30, customer = 100;

// Sums of all receipts, in home currency.
struct Totals {
  SumsByPaymentMode received;
  m4val fees, discounts, writeOffs;
  m4val all; // the sum of all rows: payments on invoices and on account

  // Called once for each printed receipt. It takes the bank's sum and fee from the receipt itself,
  // and everything else from its rows.
  void add(const ReceiptVc &receipt) {
    received.add(PaymentModeOrFirst(receipt.PayMode), receipt.BankSum);
    fees += receipt.BankFee;
    for (const ReceiptVc::Row &row : RowsOf(receipt)) {
      // PrintReceipt() prints these rows too, but they must not enter the sums.
      if (!Counts(row)) continue;
      const m4val home = MultiplyByRate(row.RecVal, receipt.ExchRate);
      // `all` includes discounts and write-offs, which are also summed separately. PrintTotals()
      // relies on this when it subtracts them again.
      all += home;
      if (row.RowKind == ReceiptRow::discount) discounts += home;
      if (row.RowKind == ReceiptRow::writeOff) writeOffs += home;
    }
  }
};

void PrintReceipt(Report &report, const ReceiptVc &receipt) {
  report.keepTogether(4);
  report.line()
      .at(0, receipt.SerNr, LinkOf(receipt))
      .between(customer, text - 5, receipt.Comment)
      .at(text, receipt.PayMode)
      .right(date, receipt.TransDate);
  for (const ReceiptVc::Row &row : RowsOf(receipt)) {
    auto line = report.line();
    line.struck(row.RowOff)
        .at(invoice, row.InvNr, links::invoice)
        .at(customer, row.CustCode, links::customer)
        .between(text, 322, row.Spec);
    // Discounts and write-offs show a word in the place of the date. Other rows show their date of
    // payment only where it differs from the date of the receipt.
    if (row.RowKind == ReceiptRow::discount || row.RowKind == ReceiptRow::writeOff)
      line.labelRight(date, row.RowKind == ReceiptRow::discount ? CashDiscount : WriteOff);
    else
      line.right(date, row.PaidDate == receipt.TransDate ? tLongDate() : row.PaidDate);
    line.right(amount, row.RecVal);
  }
  PrintPaymentSums(report,
                   {receipt.CurncyCode, receipt.ExchRate, receipt.CurSum, receipt.BankFee, Received, receipt.BankSum});
  report.rule();
}

void PrintTotals(Report &report, const Totals &totals) {
  // Starts with the sum of the rows less what was received, and each line below takes its part
  // away. With rows of 100, of which 3 are discount and 2 written off, 94 received and a fee of 1,
  // the remainder is 100 - 94 - 1 - 3 - 2 = 0.
  m4val unexplained = totals.all - totals.received.print(report);
  // A zero sum prints no line. `sum` is passed by value, which matters for the last call, where it
  // is a copy of the very variable that is reduced.
  const auto print = [&](int label, std::string_view account, m4val sum) {
    if (!sum.isZero()) report.line().skip(1).label(100, label).skip(1).right(date, account).right(amount, sum);
    unexplained -= sum;
  };
  const auto &accounts = Settings<SalesAccBlock>();
  print(BankFee, accounts.FeeAcc, totals.fees);
  print(CashDiscount, accounts.DiscAcc, totals.discounts);
  print(WriteOff, accounts.WriteOffAcc, totals.writeOffs);
  // Must come last, because only now does `unexplained` hold just what no other line accounts for.
  // With this line the printed amounts add up to the total.
  print(texts::InvoiceJournal::Rounding, {}, unexplained);
  report.rule(400, amount);
  report.line().skip(1).label(100, texts::ReportWords::Total).skip(2).right(amount, totals.all);
}

} // namespace

void ReceiptJournal(const RcVc &spec) {
  const std::string_view mode = spec.SelText3;

  Report report(Title);
  report.line().label(0, No).skip(1).label(text, PaymentMode).labelRight(date, Date);
  report.line().label(invoice, Invoice).label(customer, Customer).label(text, Text).labelRight(amount, Amount);
  report.rule();
  Totals totals;
  // The numbers limit the walk itself. Payment mode, approval and date are tested for each receipt
  // that it gives.
  for (auto &receipt : Walk<ReceiptVc>().within(ParseIntRange(spec.SelText1)).breakable()) {
    if (!IsAsked(receipt->PayMode, mode) || !IsApprovalAsked(receipt->OKFlag, spec)) continue;
    if (!DateInRange(receipt->TransDate, spec.sStartDate, spec.sEndDate)) continue;
    PrintReceipt(report, *receipt);
    totals.add(*receipt);
  }
  PrintTotals(report, totals);
}
