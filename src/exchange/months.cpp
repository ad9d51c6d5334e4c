/*
 * Turns the dates in a spec into a period with both ends, and a period into whole calendar months.
 * Exports pass the result of `ClosedPeriodOf` to `MonthsOf`, which builds each month with
 * `MonthOf`.
 */
#include "exchange/months.h"

DateRange MonthOf(const tLongDate &date) {
  const auto days = static_cast<std::int16_t>(DaysInMonth(date.year, date.month));
  return {{1, date.month, date.year}, {days, date.month, date.year}};
}

DateRange ClosedPeriodOf(const RcVc &spec) {
  // The start date decides which fiscal year fills the gap, then the end date, then today.
  const tLongDate day = !spec.sStartDate.empty() ? spec.sStartDate : !spec.sEndDate.empty() ? spec.sEndDate : Today();
  DateRange period = GetFiscalYearDates(day);
  // If no fiscal year is found for the day, its calendar year is used.
  if (period.first.empty()) period = {{1, 1, day.year}, {31, 12, day.year}};
  if (!spec.sStartDate.empty()) period.first = spec.sStartDate;
  if (!spec.sEndDate.empty()) period.last = spec.sEndDate;
  return period;
}

std::vector<DateRange> MonthsOf(const DateRange &period) {
  std::vector<DateRange> months;
  // Steps from the first of one month to the first of the next: 15 January to 3 March gives
  // January, February and March, and stops at 1 April.
  for (tLongDate first = MonthOf(period.first).first; first <= period.last; first = DateAddMonths(first, 1))
    months.push_back(MonthOf(first));
  return months;
}
