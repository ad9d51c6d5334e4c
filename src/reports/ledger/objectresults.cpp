// Report 83: the income, costs and result of each object (cost centre, project) in the period. Printed reports and text
// files also have these sums since the start of the fiscal year.
#include "texts/ObjectResults.h"
#include "registers/ObjectVc.h"
#include "reports/asked.h"
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "reports/links.h"
#include "reports/period.h"
#include "reports/table.h"
#include "values/AccountKind.h"
#include "values/Medium.h"

namespace {

struct Outcome {
  m4val income = m4val::blank(), costs = m4val::blank();

  bool isZero() const { return income.isZero() && costs.isZero(); }
  m4val result() const { return income - costs; }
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

  Report report(Title);
  Table table(report, {col::Text(Object, 0), col::Name(0, withYear ? 45 : 80, at[0] - 52), col::Sum(Income, at[0]),
                       col::Sum(Costs, at[1]), col::Sum(Result, at[2]), col::Sum(IncomeYear, 360).only(withYear),
                       col::Sum(CostsYear, 420).only(withYear), col::Sum(ResultYear, 480).only(withYear)});
  table.headings();
  for (auto &object : Walk<ObjectVc>().within(SplitRange(spec.SelText4)).breakable()) {
    if (!IsAsked(object->OTCode, spec.SelText6)) continue;
    const Outcome period = OutcomeOf(*object, spec.sStartDate, spec);
    const Outcome year = withYear ? OutcomeOf(*object, yearStart, spec) : Outcome();
    // A closed object is listed if it has amounts: they are part of the result of the period.
    if ((withoutEmpty || object->Closed) && period.isZero() && year.isZero()) continue;
    table.line({{object->Code, LinkOf(object)},
                object->Name,
                period.income,
                period.costs,
                period.result(),
                year.income,
                year.costs,
                year.result()});
  }
  table.total();
}
