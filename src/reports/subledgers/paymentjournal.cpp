#include "reports/subledgers/paymentjournal.h"

#include "texts/ReceiptJournal.h"
#include "texts/SupplierPaymentJournal.h"

using namespace paymentJournal;

void PrintPaymentSums(Report &report, const PaymentSums &sums) {
  using texts::ReceiptJournal::BankFee, texts::ReceiptJournal::Paid;
  report.rule(400, amount);
  auto line = report.line();
  line.label(text, Paid).right(280, sums.currency);
  line.right(date, {sums.currency.empty() ? m4val::blank() : sums.rate, ftDec4}).right(amount, sums.rows);
  if (!sums.fee.isZero()) report.line().label(text, BankFee).right(amount, sums.fee);
  if (sums.atBank != sums.rows) report.line().label(text, sums.atBankLabel).right(amount, sums.atBank);
}

m4val SumsByPaymentMode::print(Report &report) const {
  m4val total;
  report.line(10);
  for (const auto &[mode, sum] : sums_) {
    total += sum;
    if (mode) report.line().at(50, mode->PMCode).at(100, mode->PMText).right(date, mode->PMAccount).right(amount, sum);
  }
  if (const auto unknown = sums_.find(nullptr); unknown != sums_.end())
    report.line()
        .at(50, "")
        .label(100, texts::SupplierPaymentJournal::UnknownMode)
        .right(date, "")
        .right(amount, unknown->second);
  return total;
}
