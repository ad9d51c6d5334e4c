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

// ---- two years beside each other ------------------------------------------------------------------------------------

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

// ---- adding ---------------------------------------------------------------------------------------------------------

// 2019. One that ends within that year leaves the name to the next one, whichever of them comes first: it is 2019A. Where
// the name is taken all the same, it is 2019B.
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
  if (!IsFreeYearHandle(years, year.YearHandle)) year.YearHandle = 0; // transactions here know another year by it
  if (FitsBeside(years, year))
    years.push_back(year);
  else
    TellLeftOut(msg::YearsNotImported, DateToText(year.StartDate).str() + ":" + DateToText(year.EndDate).str());
}

// ---- making room ----------------------------------------------------------------------------------------------------

// None of them overlap, and the company's go on where the file's end.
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

// Whether the file's years can stand for those of the company that come after `kept`. Files of a part of a year call that
// a year, too, but then the one before does not end where it begins, or is missing.
bool GoOnFrom(const Years &kept, Years years) {
  std::erase_if(years, [](const FiscalYearsBlock &year) { return !HasDates(year); });
  std::ranges::sort(years, {}, &FiscalYearsBlock::StartDate);
  const bool hasGap = std::ranges::adjacent_find(years, [](const auto &before, const auto &year) {
                        return !Follows(year, before);
                      }) != years.end();
  if (hasGap || years.empty()) return false;
  return kept.empty() || Has(years, kept.back()) || (years.size() > 1 && Follows(years[0], kept.back()));
}

// As far ahead as the company had them.
void AddYearsThatFollow(Years &years, int lastYear) {
  for (tLongDate first = DateAddDays(years.back().EndDate, 1); first.year <= lastYear; first = DateAddMonths(first, 12))
    Add(years, {.StartDate = first, .EndDate = DateAddDays(DateAddMonths(first, 12), -1)});
}

// `kept` are those of the company that cannot make room.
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
