#include "reports/period.h"

#include "blocks/FiscalYearsBlock.h"
#include "database/records/records.h"
#include "database/records/rules.h"
#include "ledger/books/objects.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/needs.h"
#include "values/Comparison.h"
#include "values/Medium.h"

namespace {

// Shows the message; the field is the one to go to.
template <class Field> bool Refuse(int message, Field RcVc::*field) {
  SetFieldError(message, field);
  return false;
}
bool Refuse(int message) {
  ShowLangMessage(message);
  return false;
}

// Not all runs have the same field for their period, so the caller names the one that is wrong.
template <class Field> bool PreparePeriod(RcVc &spec, Field RcVc::*wrong) {
  spec.StartMonth = MonthIndex(spec.sStartDate);
  spec.EndMonth = MonthIndex(spec.sEndDate);
  if (spec.rn != 83) spec.SelText4 = SortObjectList(spec.SelText4); // which has a range there
  return spec.sEndDate.empty() || spec.sStartDate <= spec.sEndDate || Refuse(msg::StartAfterEnd, wrong);
}

bool CheckWholeMonths(const RcVc &spec) {
  const bool whole = spec.sStartDate.day == 1 && DateAddDays(spec.sEndDate, 1).day == 1;
  return whole || Refuse(msg::WholeMonthsOnly, &RcVc::sEndDate);
}

bool ShowsYearToDate(const RcVc &spec) {
  switch (spec.rn) {
  case 6:
  case 20:
  case 61: return true;
  case 22:
  case 47:
  case 48:
  case 49:
  case 50:
  case 51: return spec.Opt83 == Comparison::noComparison;
  default: return false;
  }
}

} // namespace

bool CheckReportPeriod(RcVc &spec) {
  if (!PreparePeriod(spec, &RcVc::sEndDate)) return false;
  switch (spec.rn) {
  case 14:
  case 176:
  case 30:
  case 34:
  case 35:
  case 93: return CheckWholeMonths(spec);
  case 20: // with a VAT code
    if (spec.SelText1.empty()) return true;
    if (!CheckWholeMonths(spec)) return false;
    return spec.SelText4.empty() || Refuse(msg::ObjectsWithVATCode, &RcVc::SelText4);
  case 21:
  case 22: return spec.Opt129 != 2 || spec.SelText6.empty() || Refuse(msg::ObjectTypeWithBreakdown);
  case 25:
  case 36:
  case 122: return spec.Media == Medium::printer || Refuse(msg::ReportForPrinterOnly);
  default: return true;
  }
}

bool CheckRunPeriod(RcVc &spec) {
  if (!PreparePeriod(spec, &RcVc::Period2Str)) return false;
  switch (spec.rn) {
  case 148: return CheckWholeMonths(spec);                                             // SIE
  case 166: return !spec.SelText3.empty() || Refuse(msg::EnterValue, &RcVc::SelText3); // to a finance company
  default: return true;
  }
}

// The first year that has the day, as no other one should.
tLongDate YearToDateStart(const RcVc &spec) {
  if (!ShowsYearToDate(spec)) return {};
  for (const auto &year : SettingsRows<FiscalYearsBlock>())
    if (DateInRange(spec.sStartDate, year.StartDate, year.EndDate))
      return year.StartDate == spec.sStartDate ? tLongDate() : year.StartDate;
  return {};
}

tLongDate FiscalYearStartUpTo(const tLongDate &date) {
  tLongDate latest;
  for (const auto &year : SettingsRows<FiscalYearsBlock>())
    if (year.StartDate <= date) latest = std::max(latest, year.StartDate);
  return latest;
}

tLongDate LastDayOf(const RcVc &spec) { return spec.sEndDate.empty() ? endOfTime : spec.sEndDate; }
