// Reports 101 and 104: what is paid out on a pay day. The second has room to be cut into slips, each under the company's name.
#include "texts/PaySlips.h"
#include "blocks/CompanyBlock.h"
#include "modules/payroll/pay.h"
#include "output/report.h"
#include "reports/asked.h"
#include "reports/payroll/door.h"

#include <algorithm>

void PaySlips(const RcVc &spec, bool toHandOut) {
  namespace words = texts::PaySlips;
  const auto &department = spec.SelText2;

  Report report(words::Title);
  std::vector<PaidOut> totals;
  for (auto &slip : Walk(PaySlipVc::By::TransDate, spec.sStartDate).breakable()) {
    const std::vector<PaidOut> amounts = PaidOutAmounts(*slip);
    if (amounts.empty() || !IsAsked(slip->DepCode, department)) continue;
    report.keepTogether(static_cast<int>(amounts.size()) + (toHandOut ? 5 : 1));
    if (toHandOut) {
      report.line();
      report.line(20).at(0, Settings<CompanyBlock>().Name).right(480, slip->TransDate);
    }
    report.line().at(0, slip->SerNr).at(80, slip->PerCode).between(160, 480, slip->Comment);
    for (const PaidOut &paid : amounts) {
      report.line().at(160, paid.name).right(420, paid.amount).label(430, words::PaidOut);
      const auto total = std::ranges::find(totals, paid.name, &PaidOut::name);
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
  for (const auto &[name, amount] : totals) {
    report.line().at(160, name).right(420, amount);
    sum += amount;
  }
  report.rule(160, 420);
  report.line().label(160, words::TotalPaidOut).right(420, sum);
}
