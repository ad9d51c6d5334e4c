// Report 61. For each account it prints:
// - the opening balance
// - debits and credits in the period
// - debits and credits since a day that the user has chosen
// - the closing balance
#include "texts/AccountBalances.h"
#include "definitions/language.h"
#include "reports/ledger/accounts.h"
#include "reports/ledger/door.h"
#include "reports/period.h"
#include "texts/TrialBalance.h"
#include "values/AccountKind.h"
#include "values/Medium.h"

#include <algorithm>

using namespace texts::AccountBalances;

namespace {

// The figures of one account, or the sums of several accounts. In sums, debit balances and credit balances are added up
// separately.
struct Figures {
  DebitAndCredit opening, period, accumulated, closing;
  int accounts = 0;

  void operator+=(const Figures &more) {
    opening += more.opening;
    period += more.period;
    accumulated += more.accumulated;
    closing += more.closing;
    accounts += more.accounts;
  }
};

// Returns empty figures for an account without amounts up to the end of the period. Income and cost accounts start from
// 0 in each fiscal year.
Figures FiguresOf(const AccountVc &account, const RcVc &spec) {
  const AccountSums sums(AskedAmounts(account, spec));
  const tLongDate start = spec.SelDate2.empty() ? spec.sStartDate : std::min(spec.SelDate2, spec.sStartDate);
  const bool isOfYear = account.AccType == AccountKind::income || account.AccType == AccountKind::cost;
  const tLongDate first = isOfYear ? std::min(FiscalYearStartUpTo(start), start) : tLongDate();
  const DebitAndCredit all = sums.between(first, LastDayOf(spec));
  if (all.debit.isZero() && all.credit.isZero()) return {};
  return {OnItsSide(sums.between(first, DateAddDays(start, -1)).net()), sums.between(spec.sStartDate, LastDayOf(spec)),
          sums.between(start, LastDayOf(spec)), OnItsSide(all.net()), 1};
}

struct AccountLine {
  Str<10> number;
  Str<60> name;
  Figures figures;
};

struct Pair {
  DebitAndCredit Figures::*amounts;
  int debit, credit; // positions of the two columns
  int heading;       // above both columns
  int debitText = Debit, creditText = Credit;
};
constexpr Pair allColumns[] = {{&Figures::opening, 9, 8, Opening},
                               {&Figures::period, 3, 4, 0},
                               {&Figures::accumulated, 5, 6, 0, SumDebit, SumCredit},
                               {&Figures::closing, 7, 1, Closing}};
constexpr Pair compactColumns[] = {{&Figures::period, 255, 330, 0}, {&Figures::closing, 405, 1, Closing}};
// The columns of a printed report if a total reaches 100 million. They are wider, so the amounts may not fit beside the
// name of the account: then they are printed below it.
constexpr Pair wideColumns[] = {{&Figures::opening, 60, 120, Opening},
                                {&Figures::period, 180, 240, 0},
                                {&Figures::accumulated, 300, 360, 0, SumDebit, SumCredit},
                                {&Figures::closing, 420, 1, Closing}};
constexpr int nameColumn = 2, nameEnd = 118, wideNameEnd = 300;

bool NeedsWideColumns(const Figures &total) {
  const m4val first = 100'000'000;
  return std::ranges::any_of(allColumns, [&](const Pair &pair) {
    const DebitAndCredit &sums = total.*pair.amounts;
    return std::max(M4ValAbs(sums.debit), M4ValAbs(sums.credit)) >= first;
  });
}

void PrintHeadings(Report &report, std::span<const Pair> columns) {
  auto above = report.line();
  for (const Pair &pair : columns) above.labelRight(pair.debit, pair.heading).labelRight(pair.credit, pair.heading);
  auto line = report.line();
  line.label(0, Account);
  for (const Pair &pair : columns) line.labelRight(pair.debit, pair.debitText).labelRight(pair.credit, pair.creditText);
  report.rule();
}

void PrintFigures(ReportLine &line, std::span<const Pair> columns, const Figures &figures) {
  for (const Pair &pair : columns)
    line.right(pair.debit, (figures.*pair.amounts).debit).right(pair.credit, (figures.*pair.amounts).credit);
}

} // namespace

void AccountBalances(RcVc &spec) {
  const TextRange accounts = AskedAccounts(spec);
  const bool totalsOnly = spec.Opt2, withNumbers = spec.Opt5, withGroups = spec.Opt9;

  Report report(Title);
  std::vector<AccountLine> lines;
  Figures total, classTotal, groupTotal;
  for (auto &account : Walk<AccountVc>().within(accounts).breakable()) {
    const Figures figures = FiguresOf(*account, spec);
    if (figures.accounts == 0) continue;
    lines.push_back({account->AccNumber, account->Comment, figures});
    total += figures;
  }

  std::span<const Pair> columns = allColumns;
  if (spec.Opt10 == 1 && spec.Media == Medium::window) columns = compactColumns;
  const bool isWide = spec.Media == Medium::printer && NeedsWideColumns(total);
  if (isWide) columns = wideColumns;
  PrintHeadings(report, columns);

  // Accounts with the same first digit are a class, those with the same first three digits a group.
  Str<1> accountClass;
  Str<3> group;
  const auto printSubtotal = [&](std::string_view of, const Figures &figures) {
    const std::string name = GetLangText(texts::TrialBalance::Subtotal).str() + " '" + std::string(of) + "'";
    if (!totalsOnly) report.rule(isWide ? 0 : nameColumn, 1, lightRule);
    PrintFigures(report.line().at(0, name).at(nameColumn, ""), columns, figures);
    if (!totalsOnly) report.line(10);
  };
  const auto endBefore = [&](std::string_view next) {
    if (group == Str<3>(next)) return;
    if (withGroups && groupTotal.accounts > 1) printSubtotal(group, groupTotal);
    group = next;
    groupTotal = {};
    if (accountClass == Str<1>(next)) return;
    if (classTotal.accounts > 0) printSubtotal(accountClass, classTotal);
    accountClass = next;
    classTotal = {};
  };

  for (const AccountLine &account : lines) {
    endBefore(account.number);
    for (Figures *sums : {&classTotal, &groupTotal}) *sums += account.figures;
    if (totalsOnly) continue;
    auto line = report.line();
    line.at(0, account.number, {Link::generalLedger});
    line.between(nameColumn, isWide ? wideNameEnd : nameEnd, account.name);
    PrintFigures(line, columns, account.figures);
  }
  endBefore({});

  if (report.saysItIsEmpty()) return;
  report.rule();
  PrintFigures(report.line().label(0, texts::TrialBalance::Total).at(nameColumn, ""), columns, total);
  if (withNumbers) PrintTransactionNumbers(report, spec);
}
