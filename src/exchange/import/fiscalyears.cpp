#include "exchange/import/fiscalyears.h"

#include "database/records/records.h"
#include "ledger/records/periods.h"

#include <algorithm>

void AddToFiscalYears(OwnedHandle &years) {
  const auto stored = SettingsRows<FiscalYearsBlock>();
  std::vector all(stored.begin(), stored.end());
  for (FiscalYearsBlock year : HandleItems<FiscalYearsBlock>(years.get())) {
    const auto isSame = [&](const FiscalYearsBlock &other) {
      return other.StartDate == year.StartDate && other.EndDate == year.EndDate;
    };
    if (std::ranges::any_of(all, isSame)) continue;
    // Transactions of the company know their years by the handle.
    if (std::ranges::count(all, year.YearHandle, &FiscalYearsBlock::YearHandle)) year.YearHandle = 0;
    all.push_back(year);
  }
  std::ranges::sort(all, {}, &FiscalYearsBlock::StartDate);
  GiveYearHandles(all);
  years = OwnedHandle(M4HandleFrom(all.data(), static_cast<std::int32_t>(all.size() * sizeof all[0])));
}
