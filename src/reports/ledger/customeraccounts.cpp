// Report 82: the accounts on which the company pays or charges interest, with the interest of the period.
#include "texts/CustomerAccounts.h"
#include "ledger/books/accountindex.h"
#include "ledger/books/balances.h"
#include "output/report.h"
#include "registers/CustAccVc.h"
#include "registers/IntRateVc.h"
#include "reports/ledger/door.h"
#include "reports/links.h"
#include "texts/ReportWords.h"

#include <map>

using namespace texts::CustomerAccounts;

namespace {

constexpr int daysInYear = 365;

// A part of the report's period in which the balance and the interest rate stay the same. An amount bears interest from
// the day on which it is posted.
struct Stretch {
  tLongDate first, last;
  m4val balance, rate; // `rate` in percent a year, blank when there is none

  std::int32_t days() const { return DateDiffDays(last, first) + 1; }
  m4val interest() const { return M4ValRound(balance * rate * days() / (100 * daysInYear), 2); }
};

m4val RateOn(const tLongDate &day, std::string_view code) {
  const auto terms = FindUpTo(IntRateVc::By::Code, code, day);
  return terms.rows().empty() ? m4val::blank() : terms.rows().front().Rate;
}

// Divides the report's period into parts in which the balance and the interest rate stay the same; there is at least
// one.
std::vector<Stretch> StretchesOf(const CustAccVc &account, const RcVc &spec) {
  const tLongDate first = spec.sStartDate, last = spec.sEndDate.empty() ? Today() : spec.sEndDate;
  const AccountFilter filter{
      .account = account.AccNumber, .objects = account.Object.view(), .simulations = spec.Opt82 != 0};

  std::map<tLongDate, m4val> changes = {{first, AccountSums(filter).before(first).net()}};
  ReadAccount(filter.account, first, last, [&](const LedgerSource &source, const AccountEntry &entry) {
    if ((filter.simulations || !source.simulated) && Belongs(source, entry, filter.objects))
      changes[source.date] += entry.net();
  });
  for (auto &terms : Walk(IntRateVc::By::Code, account.IntCode).within(first, last))
    changes.try_emplace(terms->StartDate);

  std::vector<Stretch> stretches;
  m4val balance;
  for (const auto &[day, change] : changes) {
    if (!stretches.empty()) stretches.back().last = DateAddDays(day, -1);
    stretches.push_back({day, last, balance += change, RateOn(day, account.IntCode)});
  }
  return stretches;
}

void PrintInDetail(Report &report, const CustAccVc &account, std::span<const Stretch> stretches,
                   const m4val &interest) {
  report.keepTogether(4);
  report.line()
      .at(0, account.Code, LinkOf(account))
      .at(100, account.Name)
      .at(250, account.CustCode, links::customer)
      .at(350, account.CustName);
  report.rule();
  auto head = report.line();
  head.labelRight(100, From).labelRight(160, To).labelRight(200, Days);
  head.labelRight(300, Balance).labelRight(380, Rate).labelRight(1, Interest);
  for (const Stretch &stretch : stretches) {
    if (stretch.rate.isBlank()) continue;
    auto line = report.line();
    line.right(100, stretch.first).right(160, stretch.last).right(200, stretch.days());
    line.right(300, stretch.balance).right(380, {stretch.rate, ftDec3}).right(1, stretch.interest());
  }
  report.rule(400, 1);
  report.line().skip(5).right(1, interest);
  report.line();
}

} // namespace

void CustomerAccounts(const RcVc &spec) {
  const bool detailed = spec.RepVariant == 1;

  Report report(Title);
  if (!detailed) {
    report.line()
        .label(0, Code)
        .label(80, Name)
        .label(240, InterestCode)
        .labelRight(380, Balance)
        .labelRight(1, Interest);
    report.rule();
  }
  m4val total;
  for (auto &account : Walk<CustAccVc>().within(SplitRange(spec.SelText1)).breakable()) {
    const auto stretches = StretchesOf(*account, spec);
    m4val interest;
    for (const Stretch &stretch : stretches) interest += stretch.interest();
    total += interest;
    if (detailed) {
      PrintInDetail(report, *account, stretches, interest);
      continue;
    }
    auto line = report.line();
    line.at(0, account->Code, LinkOf(account)).at(80, account->Name).at(240, account->IntCode);
    line.right(380, stretches.back().balance).right(1, interest);
  }
  report.rule();
  report.line().label(0, texts::ReportWords::Total).skip(detailed ? 4 : 3).right(1, total);
}
