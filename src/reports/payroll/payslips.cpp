// Reports 101 and 104: the amounts paid out on a pay day. Report 104 is printed to be cut into slips, one for each
// employee, which also show how his pay was calculated.
#include "texts/PaySlips.h"
#include "blocks/CompanyBlock.h"
#include "modules/payroll/pay.h"
#include "output/report.h"
#include "reports/asked.h"
#include "reports/links.h"
#include "reports/payroll/door.h"

#include <algorithm>

namespace words = texts::PaySlips;

namespace {

void PrintHead(Report &report) {
  report.line();
  report.line(20).at(0, Settings<CompanyBlock>().Name);
  report.line().label(0, words::Number).label(80, words::Employee).label(160, words::Name);
  report.rule();
}

// Prints the steps from gross pay to the amount paid out. They are missing on slips that were typed without `GrossPay`.
void PrintHowItCameAbout(Report &report, const PaySlipVc &slip) {
  report.line().label(160, words::PayDay).right(420, slip.TransDate);
  // A pay period of a single day is left out.
  if (slip.PeriodStart != slip.PeriodEnd)
    report.line()
        .label(160, words::PayPeriod)
        .right(420, DateToText(slip.PeriodStart).str() + ":" + DateToText(slip.PeriodEnd).str());
  // Without gross pay the steps below would start from zero and show the tax and the payments as a
  // false difference.
  if (slip.GrossPay.isZero()) return;
  // What gross pay leaves unexplained after tax and payments. Gross 3000, tax 800 and 2100 paid
  // out leave 100, printed as deductions of -100. With 2300 paid out the rest is -100, so more was
  // paid than the gross pay explains, and 100 is printed under `PaidBesides`.
  const m4val deductions = slip.GrossPay - slip.TaxVal - PaidOutSum(slip);
  report.line().label(160, words::GrossPay).right(420, slip.GrossPay);
  if (!deductions.isZero())
    report.line().label(160, deductions.isNegative() ? words::PaidBesides : words::Deductions).right(420, -deductions);
  report.line().label(160, words::Tax).right(420, -slip.TaxVal);
  report.rule(160, 420);
}

} // namespace

// Prints both reports. `toHandOut` adds a head, the steps of the calculation and a closing rule to
// each slip, while the sums for each account at the end are the same in both.
void PaySlips(const RcVc &spec, bool toHandOut) {
  const auto &department = spec.SelText2;

  Report report(words::Title);
  std::vector<PaidOut> totals;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, spec.sStartDate).breakable()) {
    const std::vector<PaidOut> amounts = PaidOutAmounts(*slip);
    if (amounts.empty() || !IsAsked(slip->DepCode, department)) continue;
    // One line for the slip and one for each amount. A slip to hand out has up to ten lines
    // besides its amounts, and rules as well, so the 11 must grow when lines are added to it.
    report.keepTogether(static_cast<int>(amounts.size()) + (toHandOut ? 11 : 1));
    if (toHandOut) PrintHead(report);
    report.line()
        .at(0, slip->SerNr, LinkOf(slip))
        .at(80, slip->PerCode, LinkTo<PersonVc>)
        .between(160, 480, slip->Comment);
    if (toHandOut) PrintHowItCameAbout(report, *slip);
    for (const PaidOut &paid : amounts) {
      report.line().at(160, paid.name).right(420, paid.amount).label(430, words::PaidOut);
      // Amounts are joined by account. The name printed with the sum is that of the first payment
      // met for the account.
      const auto total = std::ranges::find(totals, paid.account, &PaidOut::account);
      if (total == totals.end())
        totals.push_back(paid);
      else
        total->amount += paid.amount;
    }
    if (!toHandOut) continue;
    report.line();
    report.rule();
  }

  report.keepTogether(static_cast<int>(totals.size()) + 3);
  report.line(10);
  m4val sum;
  for (const auto &[account, name, amount] : totals) {
    report.line().at(160, name).right(420, amount);
    sum += amount;
  }
  report.rule(160, 420);
  report.line().label(160, words::TotalPaidOut).right(420, sum);
}
