// Settings that the ledger checks before they are stored, and those that the program follows at once.
#include "messages/Settings.h"
#include "blocks/AccConvBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/GoodsInNrBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/OrderNrBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PurchInvNrBlock.h"
#include "blocks/PurchOrderNrBlock.h"
#include "blocks/QuotationNrBlock.h"
#include "blocks/ReceiptNrBlock.h"
#include "blocks/ShipmentNrBlock.h"
#include "blocks/SimulationNrBlock.h"
#include "blocks/StockMoveNrBlock.h"
#include "blocks/SuppPayNrBlock.h"
#include "blocks/TimeSheetNrBlock.h"
#include "ledger/door.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "registers/AccountVc.h"

#include <algorithm>

namespace {

// The row that has the code of an earlier one; -1: there is none.
template <class Row, std::size_t N> int FindRepeatedCode(std::span<Row> rows, Str<N> Row::*code) {
  for (std::size_t row = 1; row < rows.size(); row++)
    if (std::ranges::count(rows.first(row), rows[row].*code, code)) return static_cast<int>(row);
  return -1;
}

int CheckAccountConversions(std::span<AccConvBlock> rows) {
  const int repeated = FindRepeatedCode(rows, &AccConvBlock::Code);
  return repeated < 0 ? 0 : SetRowError(msg::CodeInUse, repeated, &AccConvBlock::Code);
}

int CheckPaymentModes(std::span<PayModesBlock> modes) {
  if (const int repeated = FindRepeatedCode(modes, &PayModesBlock::PMCode); repeated >= 0)
    return SetRowError(msg::CodeInUse, repeated, &PayModesBlock::PMCode);
  for (std::size_t i = 0; i < modes.size(); i++)
    if (!Exists<AccountVc>(modes[i].PMAccount))
      return SetRowError(msg::UnknownAccount, static_cast<int>(i), &PayModesBlock::PMAccount, modes[i].PMAccount);
  return 0;
}

// What was closed stays closed, unless the date is taken away altogether.
int CheckLockDates(LockDatesBlock &dates) {
  const auto &stored = Settings<LockDatesBlock>();
  for (const auto date :
       {&LockDatesBlock::LedgerLockDate, &LockDatesBlock::LedgerLockDate2, &LockDatesBlock::ChangeAfterDate,
        &LockDatesBlock::SubLedgerLockDate, &LockDatesBlock::SubLedgerLockDate2})
    if (!(dates.*date).empty() && dates.*date < stored.*date) return SetFieldError(msg::LockDateMovedBack, date);
  return 0;
}

// ---- fiscal years ---------------------------------------------------------------------------------------------------

int CheckFiscalYears(std::span<FiscalYearsBlock> years) {
  const int repeated = FindRepeatedCode(years, &FiscalYearsBlock::YearCode);
  for (int i = 0; i < static_cast<int>(years.size()); i++) {
    const FiscalYearsBlock &year = years[i];
    if (year.YearCode.empty()) return SetRowError(msg::EnterValue, i, &FiscalYearsBlock::YearCode);
    if (i == repeated) return SetRowError(msg::CodeInUse, i, &FiscalYearsBlock::YearCode);
    if (i > 0 && year.StartDate != DateAddDays(years[i - 1].EndDate, 1))
      return SetRowError(msg::FiscalYearsWithGap, i, &FiscalYearsBlock::StartDate);
    if (year.StartDate >= year.EndDate) return SetRowError(msg::FiscalYearsWithGap, i, &FiscalYearsBlock::EndDate);
  }
  GiveYearHandles(years);
  return 0;
}

// ---- number series --------------------------------------------------------------------------------------------------

int CheckSeriesBlock(std::span<const NumberSeries> allSeries) {
  for (int i = 0; i < static_cast<int>(allSeries.size()); i++) {
    const NumberSeries &series = allSeries[i];
    if (series.From == -1) return SetRowError(msg::EnterValue, i, &NumberSeries::From);
    if (series.To == -1) return SetRowError(msg::EnterValue, i, &NumberSeries::To);
    if (series.From > series.To) return SetRowError(msg::FirstAboveLast, i, &NumberSeries::To);
    if (!series.ValidFrom.empty() && !series.ValidTo.empty() && series.ValidFrom > series.ValidTo)
      return SetRowError(msg::StartAfterEnd, i, &NumberSeries::ValidTo);
    for (const NumberSeries &other : allSeries.first(i)) {
      if (series.From > other.To || series.To < other.From) continue;
      const bool beginsWithin = series.From >= other.From;
      return SetRowError(msg::NumberSeriesOverlap, i, beginsWithin ? &NumberSeries::From : &NumberSeries::To);
    }
  }
  return 0;
}

// The settings of all registers look alike.
template <class Block> SettingsRules SeriesRules() {
  static_assert(sizeof(Block) == sizeof(NumberSeries));
  return BlockRowRules<Block>{.check = [](std::span<Block> rows) {
    return CheckSeriesBlock({reinterpret_cast<const NumberSeries *>(rows.data()), rows.size()});
  }};
}

} // namespace

std::span<const SettingsRules> LedgerSettingsRules() {
  // The series of ledger transactions may overlap: they count anew in each fiscal year.
  static const SettingsRules rules[] = {
      SeriesRules<InvoiceNrBlock>(),
      SeriesRules<ReceiptNrBlock>(),
      SeriesRules<PurchInvNrBlock>(),
      SeriesRules<SuppPayNrBlock>(),
      SeriesRules<SimulationNrBlock>(),
      SeriesRules<OrderNrBlock>(),
      SeriesRules<ShipmentNrBlock>(),
      SeriesRules<GoodsInNrBlock>(),
      SeriesRules<QuotationNrBlock>(),
      SeriesRules<TimeSheetNrBlock>(),
      SeriesRules<PurchOrderNrBlock>(),
      SeriesRules<StockMoveNrBlock>(),
      BlockRowRules<AccConvBlock>{.check = CheckAccountConversions},
      BlockRowRules<PayModesBlock>{.check = CheckPaymentModes},
      BlockRules<LockDatesBlock>{.check = CheckLockDates},
      BlockRowRules<FiscalYearsBlock>{.check = CheckFiscalYears},
      BlockRules<CompanyBlock>{.stored = [](const CompanyBlock &) { RefreshDesktop(); }},
  };
  return rules;
}
