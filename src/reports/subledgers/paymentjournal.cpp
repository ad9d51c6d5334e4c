/*
 * Prints the sums below a payment and, at the end of a journal, the sums that add() has collected
 * for each payment mode.
 */
#include "reports/subledgers/paymentjournal.h"

#include "definitions/language.h"
#include "texts/ReceiptJournal.h"
#include "texts/SupplierPaymentJournal.h"

using namespace paymentJournal;

void PrintPaymentSums(Report &report, const PaymentSums &sums) {
  using texts::ReceiptJournal::BankFee, texts::ReceiptJournal::Paid;
  report.rule(400, amount);
  // In home currency the rate column stays blank.
  const m4val rate = sums.currency.empty() ? m4val::blank() : sums.rate;
  const auto print = [&](int label, std::string_view currency, const m4val &rate, const m4val &sum) {
    const std::string words = GetLangText(label).str() + (currency.empty() ? "" : " " + std::string(currency));
    report.line().skip(2).at(text, words).right(date, {rate, ftDec4}).right(amount, sum);
  };
  print(Paid, sums.currency, rate, sums.rows);
  if (!sums.fee.isZero()) print(BankFee, {}, m4val::blank(), sums.fee);
  // Rows of 100, a fee of 2 and 98 at the bank give three lines; 100 in both without a fee gives
  // one.
  if (sums.atBank != sums.rows) print(sums.atBankLabel, {}, m4val::blank(), sums.atBank);
}

m4val SumsByPaymentMode::print(Report &report) const {
  m4val total;
  report.line(10);
  // Prints the payment modes in the order in which the company has listed them in its settings.
  for (const auto &[mode, sum] : sums_) {
    // The map sorts by address, which is the order of the settings as long as the modes are
    // elements of one array. The sum of unknown modes is included in the total here, but printed
    // after the others.
    total += sum;
    if (mode)
      report.line()
          .at(50, mode->PMCode)
          .between(100, 330, mode->PMText)
          .skip(1)
          .right(date, mode->PMAccount)
          .right(amount, sum);
  }
  if (const auto unknown = sums_.find(nullptr); unknown != sums_.end())
    report.line().skip(1).label(100, texts::SupplierPaymentJournal::UnknownMode).skip(2).right(amount, unknown->second);
  return total;
}
