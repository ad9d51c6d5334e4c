#include "ledger/records/periods.h"

#include "blocks/CompanyBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/LockDatesBlock.h"
#include "database/records/records.h"
#include "ledger/records/documentkinds.h"
#include "registers/AccAmountVc.h"

#include <algorithm>

namespace {

bool IsOnOrBefore(const tLongDate &date, const tLongDate &lock) { return !lock.empty() && date <= lock; }

LockGroup LockGroupOf(Register number) {
  const DocumentKind *kind = FindDocumentKind(number);
  return kind ? kind->lock : LockGroup::none;
}

const FiscalYearsBlock *FindFiscalYear(const tLongDate &date) {
  const auto years = SettingsRows<FiscalYearsBlock>();
  const auto year = std::ranges::find_if(
      years, [&](const FiscalYearsBlock &year) { return year.StartDate <= date && date <= year.EndDate; });
  return year == years.end() ? nullptr : &*year;
}

} // namespace

bool IsDateLocked(const tLongDate &date, Register number) {
  const auto &dates = Settings<LockDatesBlock>();
  switch (LockGroupOf(number)) {
  case LockGroup::ledger: return IsOnOrBefore(date, dates.LedgerLockDate);
  case LockGroup::subLedger: return IsOnOrBefore(date, dates.SubLedgerLockDate);
  case LockGroup::none: break;
  }
  return false;
}

bool IsDateBeforeSecondLock(const tLongDate &date, Register number) {
  const auto &dates = Settings<LockDatesBlock>();
  switch (LockGroupOf(number)) {
  case LockGroup::ledger: return number != AccAmountVc::number && IsOnOrBefore(date, dates.LedgerLockDate2);
  case LockGroup::subLedger: return IsOnOrBefore(date, dates.SubLedgerLockDate2);
  case LockGroup::none: break;
  }
  return false;
}

bool IsDateOpenForChange(const tLongDate &date) {
  const tLongDate &after = Settings<LockDatesBlock>().ChangeAfterDate;
  return Settings<CompanyBlock>().AllowLateChanges && !after.empty() && date > after;
}

bool MayDeleteByDate(const tLongDate &date) { return date <= Settings<LockDatesBlock>().DeletionDate; }

std::int16_t FiscalYearHandle(const tLongDate &date) {
  const FiscalYearsBlock *year = FindFiscalYear(date);
  return year ? year->YearHandle : NoFiscalYear;
}

DateRange GetFiscalYearDates(const tLongDate &date) {
  const FiscalYearsBlock *year = FindFiscalYear(date);
  return year ? DateRange{year->StartDate, year->EndDate} : DateRange{};
}

std::int16_t MonthIndex(const tLongDate &date) {
  return date.empty() ? 0 : static_cast<std::int16_t>(date.year * 12 + date.month - 23761);
}
