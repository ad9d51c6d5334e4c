/*
 * Works out three amounts for an account and lays out the three columns that show them. The
 * constructor fixes the period, the one to compare with and the start of the year. amountsOf()
 * then reads ledger and budgets into three amounts, which can be added up over accounts, and
 * shown() turns the result into cells. columns() and shown() choose by the same options, so a
 * change to one case usually needs its match in the other. Differences and percentages of an
 * income statement arise only in shown(), since percentages cannot be added.
 */
#include "reports/statements/columns.h"

#include "definitions/language.h"
#include "ledger/books/balances.h"
#include "ledger/books/budgets.h"
#include "output/needs.h"
#include "reports/period.h"
#include "texts/BalanceSheet.h"
#include "texts/FinancialStatements.h"
#include "texts/IncomeStatement.h"
#include "values/AmountUnit.h"
#include "values/Comparison.h"

namespace {

// Starts at 1, so that 0 is left to mean both sides together.
enum Side { debitsOnly = 1, creditsOnly };
constexpr int places[] = {288, 384, 480};

// Credits come out negative, so that the two sides add up to the net: debits of 100 and credits of
// 30 give 100, -30 and 70.
m4val OfSide(const DebitAndCredit &sums, int side) {
  return side == debitsOnly ? 0 + sums.debit : side == creditsOnly ? 0 - sums.credit : sums.net();
}

// The same day one year earlier. The last day of February stays the last day of February.
tLongDate YearBefore(const tLongDate &date) {
  if (date.empty()) return date;
  tLongDate before = DateAddYears(date, -1);
  // Needed when the earlier year is a leap year: 28 February 2025 first becomes 28 February 2024
  // and is then moved to the 29th. An empty date was returned before, so an open period stays
  // open.
  if (date.day >= DaysInMonth(date.year, date.month))
    before.day = static_cast<std::int16_t>(DaysInMonth(before.year, before.month));
  return before;
}

// The period to compare with, which is the same period one year earlier. With the option "Two periods", a whole fiscal
// year is compared with the fiscal year before it, even if that was longer or shorter.
DateRange EarlierPeriod(const RcVc &spec) {
  const DateRange year = GetFiscalYearDates(spec.sStartDate);
  // Both ends must match the fiscal year; a part of it is compared by dates. If 2024 follows a
  // long year from July 2022 to December 2023, it is compared with those 18 months. If no earlier
  // fiscal year is found, the same dates one year before are used.
  if (spec.Opt83 == Comparison::twoPeriods && year.first == spec.sStartDate && year.last == spec.sEndDate)
    if (const DateRange before = GetFiscalYearDates(DateAddDays(year.first, -1)); !before.first.empty()) return before;
  return {YearBefore(spec.sStartDate), YearBefore(spec.sEndDate)};
}

// A period without an end runs on without limit, so both the ledger and the budgets are asked up
// to the last possible day.
tLongDate LastDayOf(const DateRange &period) { return period.last.empty() ? endOfTime : period.last; }

std::string AsHeading(const DateRange &period) {
  const auto digits = [](const tLongDate &date) { return PStrDigitsOnly(DateToText(date)).str(); };
  return digits(period.first) + ":" + digits(period.last);
}

struct Unit {
  FieldType type;
  int afterHeadings; // language text that is added to the headings
};
// Chooses only the format and the addition to the headings, and 0 means no addition. An unknown
// unit is treated as plain amounts.
Unit UnitOf(int unit) {
  using namespace texts::FinancialStatements;
  switch (unit) {
  case AmountUnit::thousands: return {ftThousands, InThousands};
  case AmountUnit::millions: return {ftMillions, InMillions};
  case AmountUnit::keyFigure: return {ftDec1, InKeyFigures};
  case AmountUnit::wholeAmounts: return {ftDec0, 0};
  default: return {ftAmount, 0};
  }
}

// For example, 110 against an expected 100 gives 10, and 90 gives -10.
m4val PercentAbove(const m4val &amount, const m4val &expected) { return M4ValTimes100(amount - expected) / expected; }

} // namespace

StatementAmounts &StatementAmounts::operator+=(const StatementAmounts &more) {
  first += more.first;
  second += more.second;
  third += more.third;
  return *this;
}

// `yearStart_` is filled only for an income statement without comparison. An empty date therefore
// tells columns() and amountsOf() that there is no separate amount for the year to date.
StatementColumns::StatementColumns(const RcVc &spec, bool ofBalances, const m4val &divisor)
    : spec_(spec), ofBalances_(ofBalances), divisor_(divisor), period_{spec.sStartDate, spec.sEndDate},
      earlier_(EarlierPeriod(spec)),
      yearStart_(ofBalances || spec.Opt83 != Comparison::noComparison ? tLongDate() : YearToDateStart(spec)) {}

bool StatementColumns::isAgainstBudget() const {
  return spec_.Opt83 == Comparison::budget || spec_.Opt83 == Comparison::revisedBudget;
}
bool StatementColumns::isAgainstPeriod() const {
  return spec_.Opt83 == Comparison::earlierYear || spec_.Opt83 == Comparison::twoPeriods;
}
// A balance sheet shows just the two periods in both kinds of comparison. An income statement
// against the earlier year has a third column for the difference, and drops it only with "Two
// periods".
bool StatementColumns::showsTwoPeriods() const {
  return ofBalances_ ? isAgainstPeriod() : spec_.Opt83 == Comparison::twoPeriods;
}

// ---- amounts --------------------------------------------------------------------------------------------------------

m4val StatementColumns::budgetOf(std::string_view account, std::string_view objects) const {
  // The two budget registers are read by the same function template, so only the choice of the
  // instance differs.
  const auto between = spec_.Opt83 == Comparison::budget ? BudgetBetween<BudgetVc> : BudgetBetween<RevBudgetVc>;
  return between(account, objects, period_.first, LastDayOf(period_), spec_.RcCurrency);
}

// Tells whether an account can have amounts at all, without adding anything up. True does not
// exclude that the amounts turn out to be zero. Budgets matter only when the statement is compared
// with them.
bool StatementColumns::mayHaveAmounts(std::string_view account, std::string_view object) const {
  return Exists<BalanceVc>(account, object) || (isAgainstBudget() && IsBudgeted(account, object));
}

StatementAmounts StatementColumns::amountsOf(std::string_view account, std::string_view objects, int side) const {
  const AccountSums sums(
      {.account = account, .objects = objects, .currency = spec_.RcCurrency.view(), .simulations = spec_.Opt82 != 0});
  const tLongDate last = LastDayOf(period_);
  if (ofBalances_) {
    // Must come before the closing balance is worked out, or one side of the ledger would be
    // compared with a budget for both.
    if (isAgainstBudget()) side = 0; // budgets do not separate debits from credits
    const m4val closing = OfSide(sums.upTo(last), side);
    // The first place stays zero, because columns() hides the first column when two periods are
    // shown.
    if (isAgainstPeriod()) return {0, closing, OfSide(sums.upTo(LastDayOf(earlier_)), side)};
    const m4val opening = OfSide(sums.before(period_.first), side);
    // The expected closing balance is the real opening balance plus the budget of the period: 500
    // and a budget of 200 give 700, to be compared with the closing balance in the second place.
    if (isAgainstBudget()) return {opening, closing, opening + budgetOf(account, objects)};
    // With 500 at the opening and 650 at the closing, this gives 500, 150 and 650.
    return {opening, closing - opening, closing};
  }
  const m4val period = OfSide(sums.between(period_.first, last), side);
  // In an income statement the amount to compare with comes first and the actual one second. The
  // third place stays zero, since shown() works out the difference from the sums.
  if (isAgainstBudget()) return {budgetOf(account, objects), period, 0};
  if (isAgainstPeriod()) return {OfSide(sums.between(earlier_.first, LastDayOf(earlier_)), side), period, 0};
  // Without a start of the year the period is repeated in the third place, which is then the only
  // column that columns() shows.
  return {0, period, yearStart_.empty() ? period : OfSide(sums.between(yearStart_, last), side)};
}

// Picks the closing balance or the actual amount of the period. A balance sheet has its closing
// balance in the third place only if nothing is compared; in all other cases the amount wanted is
// the second.
const m4val &StatementColumns::decisive(const StatementAmounts &amounts) const {
  return ofBalances_ && !isAgainstBudget() && !isAgainstPeriod() ? amounts.third : amounts.second;
}

// ---- layout ---------------------------------------------------------------------------------------------------------

std::array<col::Column, 3> StatementColumns::columns() const {
  const auto [type, unit] = UnitOf(spec_.Opt127);
  const auto amounts = [&, type = type, unit = unit](int column, int heading) {
    // A heading of 0 hides the column but keeps it in the array, so that the three values of
    // shown() still meet their columns.
    return col::Figure(GetLangText(heading).str() + GetLangText(unit).str(), places[column], type).only(heading != 0);
  };
  if (showsTwoPeriods())
    return {amounts(0, 0), col::Figure(AsHeading(period_), places[1], type),
            col::Figure(AsHeading(earlier_), places[2], type)};

  const bool revised = spec_.Opt83 == Comparison::revisedBudget, inPercent = spec_.Opt2 == 1;
  if (ofBalances_) {
    using namespace texts::BalanceSheet;
    // The order must be that of amountsOf(): opening balance, change, closing balance.
    if (!isAgainstBudget()) return {amounts(0, Opening), amounts(1, Change), amounts(2, Closing)};
    const int budget = revised ? RevBudget : Budget;
    return {amounts(0, revised ? RevisedOpening : BudgetOpening), amounts(1, revised ? RevisedClosing : BudgetClosing),
            inPercent ? col::Figure(budget, places[2], ftSignPercent) : amounts(2, budget)};
  }
  using namespace texts::IncomeStatement;
  const auto compared = [&, type = type](int other, int actual, int difference) {
    return std::array{amounts(0, other), amounts(1, actual),
                      col::Figure(difference, places[2], inPercent ? ftSignPercent : type)};
  };
  // Tested before isAgainstBudget(), which is true for a revised budget as well and would give it
  // the headings of the ordinary one.
  if (revised) return compared(RevBudget, RevisedActual, RevisedDifference);
  if (isAgainstBudget()) return compared(Budget, BudgetActual, BudgetDifference);
  if (isAgainstPeriod()) return compared(LastYear, ThisYear, Difference);
  return {amounts(0, 0), amounts(1, yearStart_.empty() ? 0 : texts::IncomeStatement::Period), amounts(2, YearToDate)};
}

std::array<m4val, 3> StatementColumns::shown(const StatementAmounts &amounts) const {
  const auto divided = [&](const m4val &amount) {
    // A divisor of zero means that the amounts are shown undivided.
    return divisor_.isZero() ? amount : M4ValRound(amount / divisor_, 1);
  };
  const m4val first = divided(amounts.first), second = divided(amounts.second), third = divided(amounts.third);
  const bool inPercent = spec_.Opt2 == 1;
  // In percent, a closing balance of 770 against a budgeted 700 is shown as 10.
  if (ofBalances_) return {first, second, isAgainstBudget() && inPercent ? PercentAbove(second, third) : third};
  if (!isAgainstBudget() && !isAgainstPeriod()) return {first, second, third};
  // Where there is nothing to compare with, the cell stays blank instead of showing a zero.
  const m4val other = first.isZero() ? m4val::blank() : first;
  if (showsTwoPeriods()) return {0, second, other};
  // The percentage is taken from the undivided amounts, so that rounding does not distort it. The
  // difference is taken from the divided ones, so that it agrees with the two figures printed
  // beside it.
  return {other, second, inPercent ? PercentAbove(amounts.second, amounts.first) : second - first};
}
