#include "ledger/books/budgets.h"

#include "classes/ledger.h"
#include "core/storedtexts.h"
#include "ledger/books/balances.h"
#include "ledger/books/objects.h"
#include "ledger/door.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/periods.h"
#include "windows/records/fields.h"

namespace {

// ---- periods --------------------------------------------------------------------------------------------------------

// The day before the next one begins.
template <class T> tLongDate EndOfPeriod(const T &budget, std::size_t row) {
  const auto periods = RowsOf(budget);
  const bool isLast = row + 1 == periods.size() || periods[row + 1].StartDate.empty();
  return isLast ? budget.EndDate : DateAddDays(periods[row + 1].StartDate, -1);
}

template <class T> m4val BudgetUpTo(const T &budget, const tLongDate &day) {
  const auto periods = RowsOf(budget);
  m4val sum;
  for (std::size_t row = 0; row < periods.size() && !periods[row].StartDate.empty(); row++) {
    const tLongDate first = periods[row].StartDate, last = std::max(EndOfPeriod(budget, row), first);
    if (day >= last)
      sum += periods[row].Sum;
    else if (day >= first)
      sum += periods[row].Sum * (DateDiffDays(day, first) + 1) / (DateDiffDays(last, first) + 1);
  }
  return M4ValRound(sum, 2);
}

template <class Row> void Adjust(Row &period) {
  if (!period.Adjust.empty()) period.Sum += M4ValRound(StoredAmount(period.Adjust), 2);
}

template <class T> void SumPeriods(T &budget) {
  budget.Total = m4val::blank();
  for (const typename T::Row &period : RowsOf(budget))
    if (!period.Sum.isBlank()) budget.Total += period.Sum;
}

// ---- their registers ------------------------------------------------------------------------------------------------

template <class T> void BeginBudget(T &budget) {
  const tLongDate first = GetFiscalYearDates(Today()).first;
  BlankAmounts(budget);
  GiveMonths(budget, first.empty() ? tLongDate{1, 1, CurrentDate.year} : first);
  if constexpr (requires { budget.StartDate; }) budget.StartDate = RowsOf(budget)[0].StartDate;
}

// ---- their windows --------------------------------------------------------------------------------------------------

// The first day of a budget is typed, and the periods follow it.
bool IsFirstDay(const BudgetVc &, FieldRef field) { return field == &BudgetVc::Row::StartDate && field.row == 0; }
bool IsFirstDay(const RevBudgetVc &, FieldRef field) { return field == &RevBudgetVc::StartDate; }
tLongDate FirstDay(const BudgetVc &budget) { return RowsOf(budget)[0].StartDate; }
tLongDate FirstDay(const RevBudgetVc &budget) { return budget.StartDate; }

bool MayEdit(Window, BudgetVc &budget, FieldRef field, bool) {
  return !(field == &BudgetVc::Row::StartDate) || IsFirstDay(budget, field);
}

template <class T> void FieldStored(Window window, T &budget, FieldRef field, bool changed) {
  if (!changed) return;
  if (field == &T::Account) budget.Comment = GetAccountName(budget.Account);
  if (field == &T::Objects) budget.Objects = SortObjectList(budget.Objects); // as reports ask for them
  if (field == &T::Row::Sum) SumPeriods(budget);
  if (IsFirstDay(budget, field)) GiveMonths(budget, FirstDay(budget));
  InvalidateWindowRecord(window);
}

void ShowTotalWeight(Window window, BFVc &distribution) {
  SumRows(distribution);
  RedrawField(window, &BFVc::Total);
}

// ---- clearing them --------------------------------------------------------------------------------------------------

void ClearHead(BudgetVc &budget) {
  budget.BFCode.clear();
  budget.YearSum = budget.SecondSum = m4val::blank();
}
void ClearHead(RevBudgetVc &budget) { budget.Percent = m4val::blank(); }

// All of them, or those of exactly these objects. Their periods stay.
template <class T> void ClearBudgets(RcVc &spec) {
  const bool onlyOfObjects = spec.Opt2 == 1;
  const ObjectList objects = SortObjectList(spec.SelText4);
  const DbUpdate together;
  for (auto &budget : Walk(T::By::ObjAccKey).breakable()) {
    if (onlyOfObjects && SortObjectList(budget->Objects) != objects) continue;
    ClearHead(*budget);
    for (typename T::Row &period : budget.rows()) period = {.StartDate = period.StartDate, .Sum = m4val::blank()};
    SumPeriods(*budget);
    StoreRecord(budget);
  }
}

} // namespace

template <class T> void GiveMonths(T &budget, tLongDate first) {
  const tLongDate yearEnd = GetFiscalYearDates(first).last;
  budget.EndDate = yearEnd.empty() ? DateAddDays(DateAddYears(first, 1), -1) : yearEnd;
  while (RowsOf(budget).size() < mostPeriods) AddRow(budget, {.Sum = m4val::blank()});
  for (typename T::Row &period : RowsOf(budget)) {
    period.StartDate = first <= budget.EndDate ? first : tLongDate();
    if (!first.empty()) first = DateAddMonths({1, first.month, first.year}, 1);
  }
}
template void GiveMonths(BudgetVc &, tLongDate);
template void GiveMonths(RevBudgetVc &, tLongDate);

template <class T>
m4val BudgetBetween(std::string_view account, std::string_view objects, const tLongDate &first, const tLongDate &last) {
  const auto budget = Find<T>(account, objects);
  return BudgetUpTo(*budget, last) - (first.empty() ? 0 : BudgetUpTo(*budget, DateAddDays(first, -1)));
}
template m4val BudgetBetween<BudgetVc>(std::string_view, std::string_view, const tLongDate &, const tLongDate &);
template m4val BudgetBetween<RevBudgetVc>(std::string_view, std::string_view, const tLongDate &, const tLongDate &);

void SpreadBudgetRows(BudgetVc &budget) {
  Record<BFVc> distribution;
  if (!budget.BFCode.empty() && !budget.YearSum.isBlank()) distribution = Find<BFVc>(budget.BFCode);
  SumRows(*distribution);
  const auto weights = distribution.rows();
  for (std::size_t row = 0; row < RowsOf(budget).size(); row++) {
    BudgetVc::Row &period = RowsOf(budget)[row];
    const bool hasShare = row < weights.size() && !weights[row].Weight.isZero();
    period.Sum = hasShare ? budget.YearSum * weights[row].Weight / distribution->Total : m4val::blank();
    Adjust(period);
  }
  SumPeriods(budget);
}

void SpreadBudgetOverPeriods(RevBudgetVc &budget) {
  const AccountSums sums({.account = budget.Account, .objects = budget.Objects});
  const auto periods = RowsOf(budget);
  const bool followsTurnover = !budget.Percent.isZero();
  budget.Total = m4val::blank();
  for (std::size_t row = 0; row < periods.size(); row++) {
    RevBudgetVc::Row &period = periods[row];
    if (followsTurnover && period.StartDate.empty()) break;
    period.Sum = m4val::blank();
    if (followsTurnover)
      period.Sum =
          M4ValRound(AddPercent(sums.between(period.StartDate, EndOfPeriod(budget, row)).net(), budget.Percent), 2);
    Adjust(period);
    if (!period.Sum.isBlank()) budget.Total += period.Sum;
  }
}

std::span<const RegisterRules> BudgetRules() {
  static const RegisterRules rules[] = {
      Rules<BudgetVc>{.defaults = BeginBudget},
      Rules<RevBudgetVc>{.defaults = BeginBudget},
      Rules<BFVc>{.prepareImport = SumRows},
  };
  return rules;
}

std::span<const WindowRules> BudgetWindowRules() {
  static const WindowRules rules[] = {
      WindowRulesFor<BudgetVc>{.windowClass = BudgetClass, .mayEditField = MayEdit, .fieldStored = FieldStored},
      WindowRulesFor<RevBudgetVc>{.windowClass = RevBudgetClass, .fieldStored = FieldStored},
      WindowRulesFor<BFVc>{
          .windowClass = BudgetDistClass,
          .fieldStored = [](Window window, BFVc &record, FieldRef, bool) { ShowTotalWeight(window, record); },
          .rowsChanged = [](Window window, BFVc &record, int) { ShowTotalWeight(window, record); },
      },
  };
  return rules;
}

std::span<const RecordWork> BudgetWorks() {
  static const RecordWork works[] = {{CreateFrom::budgetSpread, SpreadBudgetRows},
                                     {CreateFrom::revisedBudgetSpread, SpreadBudgetOverPeriods}};
  return works;
}

std::span<const Run> BudgetMaintenances() {
  static const Run runs[] = {
      {.number = 1, .body = ClearBudgets<BudgetVc>, .propose = [](RcVc &spec) { spec.Opt2 = 1; }},
      {.number = 2, .body = ClearBudgets<RevBudgetVc>, .propose = [](RcVc &spec) { spec.Opt2 = 1; }},
  };
  return runs;
}
