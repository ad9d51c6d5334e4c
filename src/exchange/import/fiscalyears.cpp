#include "exchange/import/fiscalyears.h"

#include "database/records/records.h"
#include "exchange/import/mentions.h"
#include "messages/Import.h"
#include "registers/TransactionVc.h"

#include <algorithm>

namespace {

using Years = std::vector<FiscalYearsBlock>;

Years StoredYears() {
  const auto stored = SettingsRows<FiscalYearsBlock>();
  return {stored.begin(), stored.end()};
}

// ---- comparing two fiscal years -------------------------------------------------------------------------------------

bool HasDates(const FiscalYearsBlock &year) { return !year.StartDate.empty() && year.StartDate < year.EndDate; }
bool AreSame(const FiscalYearsBlock &one, const FiscalYearsBlock &other) {
  return one.StartDate == other.StartDate && one.EndDate == other.EndDate;
}
bool Overlap(const FiscalYearsBlock &one, const FiscalYearsBlock &other) {
  return one.StartDate <= other.EndDate && other.StartDate <= one.EndDate;
}
bool Follows(const FiscalYearsBlock &year, const FiscalYearsBlock &before) {
  return year.StartDate == DateAddDays(before.EndDate, 1);
}

bool Has(const Years &years, const FiscalYearsBlock &year) {
  return std::ranges::any_of(years, [&](const FiscalYearsBlock &other) { return AreSame(other, year); });
}
bool HasCode(const Years &years, std::string_view code) {
  return std::ranges::any_of(years, [&](const FiscalYearsBlock &year) { return year.YearCode == code; });
}

// ---- adding years to those of the company ---------------------------------------------------------------------------

// Returns a name that no other fiscal year has: the year in which it begins and, if necessary, a letter, such as 2019B.
Str<5> UnusedCode(const Years &years, const FiscalYearsBlock &year) {
  const std::string start = std::to_string(year.StartDate.year);
  std::string code = start;
  if (DateAddDays(year.EndDate, 1).year == year.StartDate.year) code += 'A';
  for (char letter = 'B'; letter <= 'Z' && HasCode(years, code); letter++) code = start + letter;
  return code;
}

bool FitsBeside(const Years &years, const FiscalYearsBlock &year) {
  const auto overlaps = [&](const FiscalYearsBlock &other) { return Overlap(other, year); };
  const bool isHandleLeft = std::ssize(years) < LastFiscalYearHandle - NoFiscalYear;
  return HasDates(year) && std::ranges::none_of(years, overlaps) && !HasCode(years, year.YearCode) && isHandleLeft;
}

void Add(Years &years, FiscalYearsBlock year) {
  if (Has(years, year)) return;
  if (year.YearCode.empty()) year.YearCode = UnusedCode(years, year);
  // If another year already has this handle, 0 means that a free one is given later.
  if (!IsFreeYearHandle(years, year.YearHandle)) year.YearHandle = 0;
  if (FitsBeside(years, year))
    years.push_back(year);
  else
    TellLeftOut(msg::YearsNotImported, DateToText(year.StartDate).str() + ":" + DateToText(year.EndDate).str());
}

// ---- replacing the company's years ----------------------------------------------------------------------------------

// Whether the years of the file (`brought`) fit together with those of the company (`stored`). They must not overlap,
// and there must be no gap between the last year of the file and the next one of the company.
bool GoTogether(const Years &stored, const Years &brought) {
  tLongDate end;
  for (const FiscalYearsBlock &year : brought) {
    if (!HasDates(year)) continue;
    const auto overlaps = [&](const FiscalYearsBlock &other) { return Overlap(other, year); };
    if (!Has(stored, year) && std::ranges::any_of(stored, overlaps)) return false;
    end = std::max(end, year.EndDate);
  }
  const auto next = std::ranges::find_if(stored, [&](const auto &year) { return year.StartDate > end; });
  return next == stored.end() || next->StartDate == DateAddDays(end, 1);
}

// Whether the years of the file can replace all years of the company after `kept`. Together with `kept`, they must
// follow each other without a gap.
bool GoOnFrom(const Years &kept, Years years) {
  std::erase_if(years, [](const FiscalYearsBlock &year) { return !HasDates(year); });
  std::ranges::sort(years, {}, &FiscalYearsBlock::StartDate);
  const bool hasGap = std::ranges::adjacent_find(years, [](const auto &before, const auto &year) {
                        return !Follows(year, before);
                      }) != years.end();
  if (hasGap || years.empty()) return false;
  return kept.empty() || Has(years, kept.back()) || (years.size() > 1 && Follows(years[0], kept.back()));
}

// Adds years of twelve months after those of the file, up to the last year that the company had before.
void AddYearsThatFollow(Years &years, int lastYear) {
  for (tLongDate first = DateAddDays(years.back().EndDate, 1); first.year <= lastYear; first = DateAddMonths(first, 12))
    Add(years, {.StartDate = first, .EndDate = DateAddDays(DateAddMonths(first, 12), -1)});
}

// Joins the company's fiscal years with those of a file. `kept` are the company's years that must not be replaced.
OwnedHandle Together(const Years &kept, const Years &brought) {
  const Years stored = StoredYears();
  const bool makesRoom = !GoTogether(stored, brought) && GoOnFrom(kept, brought);
  Years years = makesRoom ? kept : stored;
  for (const FiscalYearsBlock &year : brought) Add(years, year);
  std::ranges::sort(years, {}, &FiscalYearsBlock::StartDate);
  if (makesRoom) AddYearsThatFollow(years, stored.back().StartDate.year);
  GiveYearHandles(years);
  return OwnedHandle(M4HandleFrom(years.data(), static_cast<std::int32_t>(years.size() * sizeof years[0])));
}

tLongDate LastBookedDay() {
  constexpr tLongDate endOfTime = {31, 12, 9999};
  return FindUpTo(TransactionVc::By::TransDate, endOfTime)->TransDate;
}

} // namespace

void AddToFiscalYears(OwnedHandle &years) {
  const auto brought = HandleItems<FiscalYearsBlock>(years.get());
  years = Together(LastBookedDay().empty() ? Years() : StoredYears(), {brought.begin(), brought.end()});
}

void AddFiscalYears(const std::vector<DateRange> &years) {
  Years kept = StoredYears(), brought;
  std::erase_if(kept, [last = LastBookedDay()](const FiscalYearsBlock &year) { return year.StartDate > last; });
  for (const auto &[first, last] : years) brought.push_back({.StartDate = first, .EndDate = last});
  StoreBlockHandle(FiscalYearsBlock::number, Together(kept, brought).get());
}
