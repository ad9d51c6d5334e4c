#include "exchange/import/fiscalyears.h"

#include "database/records/imports.h"
#include "database/records/records.h"
#include "messages/Import.h"

#include <algorithm>

namespace {

using Years = std::vector<FiscalYearsBlock>;

bool HasCode(const Years &years, std::string_view code) {
  return std::ranges::any_of(years, [&](const FiscalYearsBlock &year) { return year.YearCode == code; });
}

// 2019, and 2019B for a second one that begins in that year.
Str<5> UnusedCode(const Years &years, const tLongDate &start) {
  const std::string year = std::to_string(start.year);
  std::string code = year;
  for (char letter = 'B'; letter <= 'Z' && HasCode(years, code); letter++) code = year + letter;
  return code;
}

bool FitsBeside(const Years &years, const FiscalYearsBlock &year) {
  const auto overlaps = [&](const FiscalYearsBlock &other) {
    return other.StartDate <= year.EndDate && year.StartDate <= other.EndDate;
  };
  const bool isHandleLeft = std::ssize(years) < LastFiscalYearHandle - NoFiscalYear;
  return !year.StartDate.empty() && year.StartDate < year.EndDate && std::ranges::none_of(years, overlaps) &&
         !HasCode(years, year.YearCode) && isHandleLeft;
}

} // namespace

void AddToFiscalYears(OwnedHandle &years) {
  const auto stored = SettingsRows<FiscalYearsBlock>();
  Years all(stored.begin(), stored.end());
  for (FiscalYearsBlock year : HandleItems<FiscalYearsBlock>(years.get())) {
    const auto isSame = [&](const FiscalYearsBlock &other) {
      return other.StartDate == year.StartDate && other.EndDate == year.EndDate;
    };
    if (std::ranges::any_of(all, isSame)) continue;
    if (year.YearCode.empty()) year.YearCode = UnusedCode(all, year.StartDate);
    if (!IsFreeYearHandle(all, year.YearHandle)) year.YearHandle = 0; // transactions here know another year by it
    if (FitsBeside(all, year))
      all.push_back(year);
    else
      TellAtImportEnd(msg::YearsNotImported, DateToText(year.StartDate).str() + ":" + DateToText(year.EndDate).str());
  }
  std::ranges::sort(all, {}, &FiscalYearsBlock::StartDate);
  GiveYearHandles(all);
  years = OwnedHandle(M4HandleFrom(all.data(), static_cast<std::int32_t>(all.size() * sizeof all[0])));
}

void AddFiscalYear(const DateRange &dates) {
  const FiscalYearsBlock year = {.StartDate = dates.first, .EndDate = dates.last};
  OwnedHandle years(M4HandleFrom(&year, sizeof year));
  AddToFiscalYears(years);
  StoreBlockHandle(FiscalYearsBlock::number, years.get());
}
