/*
 * Answers questions about a day from the settings: whether it is locked for a register, which
 * fiscal year contains it and which month index it has. The lock checks turn the register into a
 * lock group and compare the day with that group's date. The fiscal year lookups share one search,
 * in which the first matching year wins.
 */
#include "ledger/records/periods.h"

#include "blocks/CompanyBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/LockDatesBlock.h"
#include "database/records/records.h"
#include "ledger/records/documentkinds.h"
#include "registers/AccAmountVc.h"
#include "windows/jobs/needs.h"

#include <algorithm>

namespace {

constexpr std::int16_t firstYear = 1980; // month 0 of balances is January of this year

// An empty lock date locks nothing. The lock date itself is still locked.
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
  // AccAmountVc is left out here, but IsDateLocked makes no such exception.
  case LockGroup::ledger: return number != AccAmountVc::number && IsOnOrBefore(date, dates.LedgerLockDate2);
  case LockGroup::subLedger: return IsOnOrBefore(date, dates.SubLedgerLockDate2);
  case LockGroup::none: break;
  }
  return false;
}

// Without a ChangeAfterDate no day is open, and that date itself is not open either.
bool IsDateOpenForChange(const tLongDate &date) {
  const tLongDate &after = Settings<LockDatesBlock>().ChangeAfterDate;
  return Settings<CompanyBlock>().AllowLateChanges && !after.empty() && date > after;
}

bool MayDeleteByDate(const tLongDate &date) { return date <= Settings<LockDatesBlock>().DeletionDate; }

std::int16_t FiscalYearHandle(const tLongDate &date) {
  const FiscalYearsBlock *year = FindFiscalYear(date);
  return year ? year->YearHandle : NoFiscalYear;
}

bool IsFreeYearHandle(std::span<const FiscalYearsBlock> years, int handle) {
  return handle > NoFiscalYear && handle <= LastFiscalYearHandle &&
         !std::ranges::count(years, handle, &FiscalYearsBlock::YearHandle);
}

// The number of a fiscal year (YearHandle) must never change: it is stored in all transactions of that year. The
// numbers of following years are ten apart, which leaves room for years that are inserted between or before them.
void GiveYearHandles(std::span<FiscalYearsBlock> years) {
  // Takes the wanted number if it is free, or else the highest free one from 200 down. After 195,
  // a year wants 205, which is out of range, and gets 200 if that is free.
  const auto give = [&](FiscalYearsBlock &year, int handle) {
    for (int next = LastFiscalYearHandle; !IsFreeYearHandle(years, handle) && next > NoFiscalYear; next--)
      handle = next;
    year.YearHandle = static_cast<std::int16_t>(handle);
  };
  // Goes forward, so that a number given here serves the next year: after 50 come 60 and 70.
  for (std::size_t i = 1; i < years.size(); i++)
    if (!years[i].YearHandle && years[i - 1].YearHandle) give(years[i], years[i - 1].YearHandle + 10);
  // Years still at 0 now come before the first numbered year, or no year has a number. Three years
  // without any get 70, 60 and 50, from last to first.
  for (std::size_t i = years.size(); i-- > 0;)
    if (!years[i].YearHandle)
      give(years[i], i + 1 == years.size() ? static_cast<int>(i + 1) * 10 + 40 : years[i + 1].YearHandle - 10);
}

DateRange GetFiscalYearDates(const tLongDate &date) {
  const FiscalYearsBlock *year = FindFiscalYear(date);
  return year ? DateRange{year->StartDate, year->EndDate} : DateRange{};
}

std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &date) {
  const auto [first, last] = GetFiscalYearDates(date);
  return {first, last};
}

std::int16_t MonthIndex(const tLongDate &date) {
  // March 1981 gives 12 + 3 - 1 = 14. December 1979 gives -1.
  return date.empty() ? 0 : static_cast<std::int16_t>((date.year - firstYear) * 12 + date.month - 1);
}

std::int16_t MonthOfFigures(tLongDate date) {
  // Only the year is raised: March 1975 counts as March 1980, index 2.
  date.year = std::max(date.year, firstYear);
  return MonthIndex(date);
}
