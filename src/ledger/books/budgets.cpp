#include "ledger/books/budgets.h"

#include "classes/ledger.h"
#include "core/storedtexts.h"
#include "ledger/books/balances.h"
#include "ledger/books/ledgerchecks.h"
#include "ledger/books/objects.h"
#include "ledger/door.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/rowsums.h"
#include "ledger/records/newrecords.h"
#include "ledger/records/periods.h"
#include "ledger/typing/follow.h"
#include "messages/Common.h"
#include "messages/Import.h"
#include "messages/Ledger.h"
#include "registers/ObjectVc.h"

#include <map>
#include <numeric>

namespace {

// ---- periods --------------------------------------------------------------------------------------------------------

// The last day of a period: the day before the next period begins, but never before its own first day.
template <class T> tLongDate EndOfPeriod(const T &budget, std::size_t row) {
  const auto periods = RowsOf(budget);
  const bool isLast = row + 1 == periods.size() || periods[row + 1].StartDate.empty();
  const tLongDate last = isLast ? budget.EndDate : DateAddDays(periods[row + 1].StartDate, -1);
  return std::max(last, periods[row].StartDate);
}

template <class T> m4val BudgetUpTo(const T &budget, const tLongDate &day) {
  const auto periods = RowsOf(budget);
  m4val sum;
  for (std::size_t row = 0; row < periods.size() && !periods[row].StartDate.empty(); row++) {
    const tLongDate first = periods[row].StartDate, last = EndOfPeriod(budget, row);
    if (day >= last)
      sum += periods[row].Sum;
    else if (day >= first)
      sum += periods[row].Sum * (DateDiffDays(day, first) + 1) / (DateDiffDays(last, first) + 1);
  }
  return M4ValRound(sum, 2);
}

// Returns the budget from `first` to `last`. If `currency` is set, each period is converted at the rate of its last
// day.
template <class T>
m4val AmountBetween(const T &budget, const tLongDate &first, const tLongDate &last, std::string_view currency) {
  m4val sum;
  const auto periods = RowsOf(budget);
  for (std::size_t row = 0; row < periods.size() && !periods[row].StartDate.empty(); row++) {
    const tLongDate from = std::max(first, periods[row].StartDate), to = std::min(last, EndOfPeriod(budget, row));
    if (from > to) continue;
    const m4val amount = BudgetUpTo(budget, to) - BudgetUpTo(budget, DateAddDays(from, -1));
    sum += currency.empty() ? amount : DivideByRate(amount, GetExchangeRate(currency, to));
  }
  return sum;
}

// ---- accounts that are budgeted by object ---------------------------------------------------------------------------

// In a budget that was cleared, the sums of all periods are blank.
template <class T> bool HasAmounts(const T &budget) {
  return std::ranges::any_of(RowsOf(budget), [](const typename T::Row &period) { return !period.Sum.isBlank(); });
}

// Returns one list for each type of object. The list for the type "department" has the budgets of all departments.
template <class T> std::vector<std::vector<Record<T>>> PartsOfBudget(std::string_view account) {
  std::map<std::string, std::vector<Record<T>>> byType;
  for (auto &budget : Walk<T>(Str<10>(account))) {
    if (ObjectsIn(budget->Objects).size() != 1 || !HasAmounts(*budget)) continue;
    byType[Find<ObjectVc>(ObjectsIn(budget->Objects).front())->OTCode.str()].push_back(budget);
  }
  if (byType.size() > 1) byType.erase("");
  std::vector<std::vector<Record<T>>> parts;
  for (auto &[type, budgets] : byType) parts.push_back(std::move(budgets));
  return parts;
}

template <class T>
m4val SumBetween(const std::vector<Record<T>> &budgets, const tLongDate &first, const tLongDate &last,
                 std::string_view currency = {}) {
  m4val sum;
  for (const auto &budget : budgets) sum += AmountBetween(*budget, first, last, currency);
  return sum;
}

// If an account has budgets only for its departments, its own budget is their sum.
template <class T>
m4val WholeBetween(std::string_view account, tLongDate first, const tLongDate &last, std::string_view currency) {
  const auto parts = PartsOfBudget<T>(account);
  m4val sum;
  while (!parts.empty() && first <= last) {
    const auto [yearBegins, yearEnds] = GetFiscalYearDates(first);
    const tLongDate end = yearEnds.empty() ? last : std::min(last, yearEnds);
    const auto inYear = [&](const auto &budgets) {
      return M4ValAbs(yearEnds.empty() ? SumBetween(budgets, first, last) : SumBetween(budgets, yearBegins, yearEnds));
    };
    // Uses either the budgets of the departments or those of the projects, whichever are larger: both are for the same
    // money.
    sum += SumBetween(*std::ranges::max_element(parts, {}, inYear), first, end, currency);
    first = DateAddDays(end, 1);
  }
  return sum;
}

// ---- calculating budgets --------------------------------------------------------------------------------------------

std::size_t CountPeriods(const BudgetVc &budget) {
  const auto periods = RowsOf(budget);
  return std::ranges::find_if(periods, &tLongDate::empty, &BudgetVc::Row::StartDate) - periods.begin();
}

// The periods of the last fiscal year in the budget. Periods of earlier years keep the amounts that they have.
std::span<BudgetVc::Row> PeriodsToSpread(BudgetVc &budget) {
  const tLongDate yearBegins = GetFiscalYearDates(budget.EndDate).first;
  const auto periods = RowsOf(budget).first(CountPeriods(budget));
  const auto first = std::ranges::lower_bound(periods, yearBegins, {}, &BudgetVc::Row::StartDate);
  return periods.subspan(first - periods.begin());
}

// The weights by which the yearly amount is divided among the periods: those of the distribution BFCode, or equal ones
// without a distribution.
std::vector<m4val> WeightsOf(const BudgetVc &budget, std::size_t periods) {
  std::vector<m4val> weights(periods);
  if (budget.YearSum.isBlank()) return weights;
  const auto distribution = Find<BFVc>(budget.BFCode);
  for (std::size_t row = 0; row < periods; row++)
    weights[row] = budget.BFCode.empty() ? 1 : row < distribution.rows().size() ? distribution.rows()[row].Weight : 0;
  return weights;
}

template <class Row> void Adjust(Row &period) {
  if (!period.Adjust.empty()) period.Sum += M4ValRound(StoredAmount(period.Adjust), 2);
}

template <class T> void SumPeriods(T &budget) {
  budget.Total = m4val::blank();
  for (const typename T::Row &period : RowsOf(budget))
    if (!period.Sum.isBlank()) budget.Total += period.Sum;
}

// ---- the registers of budgets ---------------------------------------------------------------------------------------

// The objects are sorted first, because budgets are looked up by a sorted list.
template <class T> bool IsTaken(T &budget) {
  budget.Objects = SortObjectList(budget.Objects);
  return RecordExists(T::number, &budget);
}

template <class T> int Validate(T &budget, const T *, Occasion) {
  budget.Objects = SortObjectList(budget.Objects);
  if (!Exists<AccountVc>(budget.Account)) return SetFieldError(msg::UnknownAccount, &T::Account, budget.Account);
  if (const int error = CheckObjectsExist(budget)) return error;
  if constexpr (requires { budget.BFCode; })
    if (!budget.BFCode.empty() && !Exists<BFVc>(budget.BFCode))
      return SetFieldError(msg::UnknownCode, &T::BFCode, budget.BFCode);
  return 0;
}

// Budgets of other companies are imported only if their account and objects exist here. A backup has its own accounts
// and objects, so its budgets are not checked.
template <class T> bool MayImport(const T &budget) {
  if (restoringBackup) return true;
  const auto objects = ObjectsIn(budget.Objects);
  const auto isMissing = [](const Str<20> &object) { return !Exists<ObjectVc>(object); };
  if (Exists<AccountVc>(budget.Account) && std::ranges::none_of(objects, isMissing)) return true;
  TellAtImportEnd(msg::BudgetsNotImported, budget.Account.str() + " " + budget.Objects.str());
  return false;
}

// A budget for `P17,DEP1` is the same as one for `DEP1,P17`. So the list is sorted, and a stored budget with the sorted
// list is replaced.
template <class T> void SortImported(T &budget) {
  const ObjectList sorted = SortObjectList(budget.Objects);
  if (restoringBackup || sorted == budget.Objects) return;
  budget.Objects = sorted;
  if (const auto earlier = Find<T>(budget.Account, budget.Objects)) DeleteRecordById(earlier);
}

template <class T> void BeginBudget(T &budget) {
  const tLongDate first = GetFiscalYearDates(Today()).first;
  BlankAmounts(budget);
  GiveMonths(budget, first.empty() ? tLongDate{1, 1, CurrentDate.year} : first);
  if constexpr (requires { budget.StartDate; }) budget.StartDate = RowsOf(budget)[0].StartDate;
}

// ---- what follows from a field --------------------------------------------------------------------------------------

// When the user types the first day of a budget, its periods become the months from that day on.
void DayTyped(RevBudgetVc &budget, const RevBudgetVc &, FieldRef field) {
  if (field == &RevBudgetVc::StartDate) GiveMonths(budget, budget.StartDate);
}
void DayTyped(BudgetVc &budget, const BudgetVc &before, FieldRef field) {
  using Row = BudgetVc::Row;
  if (!(field == &Row::StartDate)) return;
  const tLongDate day = RowsOf(budget)[field.row].StartDate;
  // If the user types a date into the first empty row, the months of the next year are added.
  const bool wasThere = !RowBefore(before, field.row).StartDate.empty();
  if (field.row == 0)
    GiveMonths(budget, day);
  else if (!day.empty() && !wasThere)
    GiveMonths(budget, DateAddDays(budget.EndDate, 1), field.row);
}

template <class T> void Typed(T &budget, const T &before, FieldRef field) {
  if (field == &T::Account) budget.Comment = GetAccountName(budget.Account);
  // The key of a budget contains its objects (such as cost centres) in sorted order.
  if (field == &T::Objects) budget.Objects = SortObjectList(budget.Objects);
  DayTyped(budget, before, field);
}

template <class T> Rules<T> RulesOf(FieldPlace firstDay) {
  return {
      .taken = IsTaken,
      .validate = Validate,
      .defaults = BeginBudget,
      .typed = Typed,
      .typedFields = {&T::Account, &T::Objects, firstDay, &T::Row::Sum},
      .sumUp = SumPeriods,
      .mayImport = MayImport,
      .prepareImport = SortImported,
  };
}

// ---- the window of budgets ------------------------------------------------------------------------------------------

// In the column `StartDate`, the user can only type into the first row and into the first empty row.
bool MayEdit(Window, BudgetVc &budget, FieldRef field, bool) {
  return !(field == &BudgetVc::Row::StartDate) || field.row == 0 || field.row == static_cast<int>(CountPeriods(budget));
}

// ---- maintenances that clear budgets --------------------------------------------------------------------------------

void ClearHead(BudgetVc &budget) {
  budget.BFCode.clear();
  budget.YearSum = budget.SecondSum = m4val::blank();
}
void ClearHead(RevBudgetVc &budget) { budget.Percent = m4val::blank(); }

// Clears the amounts of all budgets, or only of those for the chosen objects (such as cost centres). The dates of the
// periods are kept.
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

template <class T> void GiveMonths(T &budget, tLongDate first, std::size_t row) {
  const tLongDate yearEnd = GetFiscalYearDates(first).last;
  budget.EndDate = yearEnd.empty() ? DateAddDays(DateAddYears(first, 1), -1) : yearEnd;
  while (RowsOf(budget).size() < row + mostPeriods) AddRow(budget, {.Sum = m4val::blank()});
  for (typename T::Row &period : RowsOf(budget).subspan(row)) {
    period.StartDate = first <= budget.EndDate ? first : tLongDate();
    if (!first.empty()) first = DateAddMonths({1, first.month, first.year}, 1);
  }
}
template void GiveMonths(BudgetVc &, tLongDate, std::size_t);
template void GiveMonths(RevBudgetVc &, tLongDate, std::size_t);

template <class T>
m4val BudgetBetween(std::string_view account, std::string_view objects, const tLongDate &first, const tLongDate &last,
                    std::string_view currency) {
  const auto budget = Find<T>(account, objects);
  if (!objects.empty() || HasAmounts(*budget)) return AmountBetween(*budget, first, last, currency);
  // An account without a budget of its own gets the sum of the budgets for its objects, such as departments.
  return WholeBetween<T>(account, first, last, currency);
}
template m4val BudgetBetween<BudgetVc>(std::string_view, std::string_view, const tLongDate &, const tLongDate &,
                                       std::string_view);
template m4val BudgetBetween<RevBudgetVc>(std::string_view, std::string_view, const tLongDate &, const tLongDate &,
                                          std::string_view);

bool IsBudgeted(std::string_view account, std::string_view object) {
  if (object.empty()) return Exists<BudgetVc>(account) || Exists<RevBudgetVc>(account);
  return Exists<BudgetVc>(account, object) || Exists<RevBudgetVc>(account, object);
}

// Shares out the yearly amount among the periods, in proportion to their weights. Not each share is rounded, but the
// total up to the end of each period. So the shares add up to the yearly amount.
void SpreadBudgetRows(BudgetVc &budget) {
  const auto periods = PeriodsToSpread(budget);
  const std::vector<m4val> weights = WeightsOf(budget, periods.size());
  const m4val all = std::accumulate(weights.begin(), weights.end(), m4val());
  m4val weighed, shared;
  for (std::size_t row = 0; row < weights.size(); row++) {
    BudgetVc::Row &period = periods[row];
    period.Sum = m4val::blank();
    if (!weights[row].isZero()) {
      weighed += weights[row];
      period.Sum = M4ValRound(budget.YearSum * weighed / all, 2) - shared;
      shared += period.Sum;
    }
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
      RulesOf<BudgetVc>(&BudgetVc::Row::StartDate),
      RulesOf<RevBudgetVc>(&RevBudgetVc::StartDate),
      Rules<BFVc>{.typedFields = {&BFVc::Row::Weight}, .sumUp = SumRows, .prepareImport = SumRows},
  };
  return rules;
}

std::span<const WindowRules> BudgetWindowRules() {
  static const WindowRules rules[] = {WindowRulesFor<BudgetVc>{.windowClass = BudgetClass, .mayEditField = MayEdit}};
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
