// Report 83: the income, costs and result of each object, in the period and, but for windows, since the year began.
#include "registers/ObjectVc.h"
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "reports/period.h"
#include "texts/ObjectResults.h"
#include "texts/ReportWords.h"
#include "values/AccountKind.h"
#include "values/Medium.h"

namespace {

struct Outcome {
  m4val income = m4val::blank(), costs = m4val::blank();

  bool isZero() const { return income.isZero() && costs.isZero(); }
  void operator+=(const Outcome &more) { income += more.income, costs += more.costs; }
};

Outcome OutcomeOf(const ObjectVc &object, const tLongDate &first, const RcVc &spec) {
  Outcome outcome;
  for (auto &balance : Walk(BalanceVc::By::ObjAccKey, object.Code).within(SplitRange(spec.SelText5)).breakable()) {
    const auto account = Find<AccountVc>(balance->Account);
    if (account->AccType != AccountKind::income && account->AccType != AccountKind::cost) continue;
    AccountFilter filter = AskedAmounts(*account, spec);
    filter.objects = object.Code;
    const m4val change = AccountSums(filter).between(first, LastDayOf(spec)).net();
    if (account->AccType == AccountKind::income)
      outcome.income -= change;
    else
      outcome.costs += change;
  }
  return outcome;
}

} // namespace

void ObjectResults(const RcVc &spec) {
  using namespace texts::ObjectResults;
  const bool withoutEmpty = spec.Opt6, withYear = spec.Media != Medium::window;
  const tLongDate yearStart = FiscalYearStartUpTo(LastDayOf(spec));
  const auto at = withYear ? std::array{180, 240, 300} : std::array{280, 380, 480};
  const auto printFigures = [&](ReportLine &line, const Outcome &period, const Outcome &year) {
    line.right(at[0], period.income).right(at[1], period.costs).right(at[2], period.income - period.costs);
    if (withYear) line.right(360, year.income).right(420, year.costs).right(480, year.income - year.costs);
  };

  Report report(Title);
  auto head = report.line();
  head.label(0, Object).labelRight(at[0], Income).labelRight(at[1], Costs).labelRight(at[2], Result);
  if (withYear) head.labelRight(360, IncomeYear).labelRight(420, CostsYear).labelRight(480, ResultYear);
  report.rule();

  Outcome periodTotal, yearTotal;
  for (auto &object : Walk<ObjectVc>().within(SplitRange(spec.SelText4)).breakable()) {
    if (object->Closed || (!spec.SelText6.empty() && object->OTCode != spec.SelText6)) continue;
    const Outcome period = OutcomeOf(*object, spec.sStartDate, spec);
    const Outcome year = withYear ? OutcomeOf(*object, yearStart, spec) : Outcome();
    if (withoutEmpty && period.isZero() && year.isZero()) continue;
    periodTotal += period;
    yearTotal += year;
    printFigures(report.line().at(0, object->Code).between(withYear ? 45 : 80, 128, object->Name), period, year);
  }
  report.rule();
  printFigures(report.line().label(0, texts::ReportWords::Total).at(45, ""), periodTotal, yearTotal);
}
