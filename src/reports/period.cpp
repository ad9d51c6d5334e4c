/*
 * Prepares and checks the period of a report or export before it runs, and works out dates from
 * it. Both check functions tidy the selections, then set the months in `spec`, and call the run's
 * own `check` last, so that it finds them ready. The first refusal ends the checks with false. The
 * date functions only read their arguments and the settings.
 */
#include "reports/period.h"

#include "blocks/FiscalYearsBlock.h"
#include "database/records/records.h"
#include "database/records/rules.h"
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/needs.h"
#include "output/runs.h"
#include "output/selections.h"
#include "values/Medium.h"

namespace {

// Works out the months of the period. Refuses a period that ends before it starts, and puts the cursor into the field
// `wrong`. The windows of reports and of exports have different fields for the period.
template <class Field> bool PreparePeriod(RcVc &spec, Field RcVc::*wrong) {
  // The months are set even when the period is then refused.
  spec.StartMonth = MonthIndex(spec.sStartDate);
  spec.EndMonth = MonthIndex(spec.sEndDate);
  if (spec.SelText4.view().find(':') == std::string_view::npos) spec.SelText4 = SortObjectList(spec.SelText4);
  return spec.sEndDate.empty() || spec.sStartDate <= spec.sEndDate || Refuse(msg::StartAfterEnd, wrong);
}

} // namespace

bool CoversWholeMonths(const RcVc &spec) {
  // A last day is the end of its month when the next day is a first: 28 February 2023 passes, 27
  // February does not.
  const bool whole = spec.sStartDate.day == 1 && DateAddDays(spec.sEndDate, 1).day == 1;
  return whole || Refuse(msg::WholeMonthsOnly, &RcVc::sEndDate);
}

bool CheckReportPeriod(RcVc &spec) {
  TidySelections(spec, ListOf(spec));
  if (!PreparePeriod(spec, &RcVc::sEndDate)) return false;
  const Run *run = reports.find(spec.rn);
  // A number without a row in the list has no further conditions to meet.
  if (!run) return true;
  if (run->onlyPrints && spec.Media != Medium::printer) return Refuse(msg::ReportForPrinterOnly);
  return !run->check || run->check(spec);
}

bool CheckRunPeriod(RcVc &spec) {
  TidySelections(spec, TheLanguage().exports);
  if (!PreparePeriod(spec, &RcVc::Period2Str)) return false;
  const Run *run = exports.find(spec.rn);
  return !run || !run->check || run->check(spec);
}

tLongDate YearToDateStart(const RcVc &spec) {
  const tLongDate first = GetFiscalYearDates(spec.sStartDate).first;
  // For a fiscal year from 1 January, a start on 1 April gives 1 January. A start on 1 January
  // gives an empty date, as nothing of the year comes before the period.
  return first == spec.sStartDate ? tLongDate() : first;
}

tLongDate FiscalYearStartUpTo(const tLongDate &date) {
  tLongDate latest;
  // The latest date is kept, so the rows may stand in any order.
  for (const auto &year : SettingsRows<FiscalYearsBlock>())
    if (year.StartDate <= date) latest = std::max(latest, year.StartDate);
  return latest;
}

tLongDate LastDayOf(const RcVc &spec) { return spec.sEndDate.empty() ? endOfTime : spec.sEndDate; }
