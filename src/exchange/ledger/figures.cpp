// The figures of accounts for spreadsheets: by month (export 137), at the end of a period (138) and by object (149);
// and key figures (139).
#include "blocks/CompanyBlock.h"
#include "blocks/KeyFigures3Block.h"
#include "blocks/KeyFigures4Block.h"
#include "blocks/KeyFigures5Block.h"
#include "database/records/records.h"
#include "exchange/ledger/door.h"
#include "exchange/months.h"
#include "exchange/text/fieldlines.h"
#include "ledger/books/balances.h"
#include "registers/AccountVc.h"
#include "reports/asked.h"
#include "reports/period.h"
#include "reports/statements/formulas.h"
#include "values/AccountKind.h"

namespace {

// The first day of the fiscal year in which the period begins. Income and costs are added up from that day.
tLongDate YearStartOf(const RcVc &spec) {
  const tLongDate start = GetFiscalYearDates(spec.sStartDate).first;
  return start.empty() ? spec.sStartDate : start;
}

bool TurnsSign(const AccountVc &account) {
  const auto &company = Settings<CompanyBlock>();
  switch (account.AccType) {
  case AccountKind::asset: return company.ExportSign0 == 1;
  case AccountKind::liability: return company.ExportSign1 == 1;
  case AccountKind::equity: return company.ExportSign2 == 1;
  case AccountKind::income: return company.ExportSign3 == 1;
  default: return company.ExportSign4 == 1;
  }
}

} // namespace

void ExportAccountMonths(const RcVc &spec) {
  const DateRange period = ClosedPeriodOf(spec);
  std::vector<DateRange> months = MonthsOf(period);
  std::erase_if(months, [&](const DateRange &month) { return month.last > period.last; });
  for (auto &account : Walk<AccountVc>().within(SplitRange(spec.SelText5)).breakable()) {
    const AccountSums sums(
        {.account = account->AccNumber, .objects = spec.SelText4.view(), .simulations = spec.Opt82 != 0});
    WriteFields({account->AccNumber, account->Comment});
    for (const DateRange &month : months) RepFieldValue(sums.between(month.first, month.last).net());
    RepLineFeedOne();
    ShowExported(account->AccNumber);
  }
}

void ExportAccountClosing(const RcVc &spec) {
  const tLongDate last = LastDayOf(spec);
  for (auto &account : Walk<AccountVc>().breakable()) {
    const AccountSums sums({.account = account->AccNumber});
    const bool isResult = account->AccType >= AccountKind::income;
    const m4val amount = (isResult ? sums.between(YearStartOf(spec), last) : sums.upTo(last)).net();
    WriteLine({account->AccNumber, account->Comment, TurnsSign(*account) ? -amount : amount});
    ShowExported(account->AccNumber);
  }
}

// Writes a line for each account and object (such as a cost centre), with the sums of the period and since the fiscal
// year began.
void ExportAccountBalances(const RcVc &spec) {
  const tLongDate yearStart = YearStartOf(spec), last = LastDayOf(spec);
  for (auto &balance : Walk<BalanceVc>().within(spec.SelCode1, spec.SelCode2).breakable()) {
    const bool isOfCode = balance->Object.view().find_first_of(",:") != std::string_view::npos;
    if (isOfCode || !IsInRange(balance->Object, spec.SelText4) || !Exists<AccountVc>(balance->Account)) continue;
    const AccountSums sums({.account = balance->Account, .objects = balance->Object.view()});
    // The file format demands 0 if the period begins with the fiscal year.
    const m4val period = yearStart == spec.sStartDate ? m4val() : sums.between(spec.sStartDate, last).net();
    WriteLine({balance->Account, balance->Object, period, sums.between(yearStart, last).net(), m4val()});
    ShowExported(balance->Account);
  }
}

void ExportKeyFigures(const RcVc &spec) {
  const bool furtherLists = spec.Opt3, withNames = spec.Opt1 == 1 && !furtherLists;
  const auto blocks =
      furtherLists ? std::vector<int>{KeyFigures3Block::number, KeyFigures4Block::number, KeyFigures5Block::number}
                   : std::vector<int>{KeyFiguresBlock::number};
  for (const int block : blocks) {
    const std::vector<Formula> formulas = FormulasOf(block);
    // Works out all formulas, even if the user has chosen only some: they may use the results of others.
    const std::vector<FormulaValue> values = WorkOutFormulas(formulas);
    const std::size_t first = spec.SelCode1.empty() ? 0 : FindFormula(formulas, spec.SelCode1);
    const std::size_t last = spec.SelCode2.empty() ? formulas.size() : FindFormula(formulas, spec.SelCode2);
    for (std::size_t row = first; row <= last && row < formulas.size(); row++) {
      if (withNames) WriteFields({formulas[row].Code, formulas[row].Name});
      WriteLine({M4ValRound(values[row].amount, 2)});
      ShowExported(formulas[row].Code);
    }
  }
}
