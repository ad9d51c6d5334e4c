// Settings that the ledger checks before they are stored, and settings that take effect at once.
#include "messages/Settings.h"
#include "blocks/AccConvBlock.h"
#include "blocks/BankTransNrBlock.h"
#include "blocks/CashInNrBlock.h"
#include "blocks/CashOutNrBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/ControlAccBlock.h"
#include "blocks/CostAccBlock.h"
#include "blocks/ExpenseNrBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/GoodsInNrBlock.h"
#include "blocks/OrderNrBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/PersPayNrBlock.h"
#include "blocks/ProductionNrBlock.h"
#include "blocks/PurchInvNrBlock.h"
#include "blocks/PurchOrderNrBlock.h"
#include "blocks/QuotationNrBlock.h"
#include "blocks/ReceiptNrBlock.h"
#include "blocks/ShipmentNrBlock.h"
#include "blocks/SimulationNrBlock.h"
#include "blocks/StockIssueNrBlock.h"
#include "blocks/StockMoveNrBlock.h"
#include "blocks/SuppPayNrBlock.h"
#include "blocks/TimeSheetNrBlock.h"
#include "blocks/TransactionNrBlock.h"
#include "database/records/blocks.h"
#include "database/records/holds.h"
#include "ledger/books/lockdates.h"
#include "ledger/books/settingschecks.h"
#include "ledger/door.h"
#include "ledger/money/homecurrency.h"
#include "ledger/records/codesinuse.h"
#include "ledger/records/numbers.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/AccountVc.h"
#include "registers/TransactionVc.h"
#include "texts/NeededRecords.h"

#include <algorithm>

namespace {

int CheckAccountConversions(std::span<AccConvBlock> rows) {
  const int repeated = FindRepeatedCode(rows, &AccConvBlock::Code);
  if (repeated >= 0) return SetRowError(msg::CodeInUse, repeated, &AccConvBlock::Code);
  return CheckAccountsInRows<&AccConvBlock::SalesAcc0, &AccConvBlock::SalesAcc1, &AccConvBlock::SalesAcc2>(rows);
}

// A payment mode that is in use cannot be removed: its payments would be made from the bank account of the first mode.
int CheckPaymentModes(std::span<PayModesBlock> modes) {
  if (const int repeated = FindRepeatedCode(modes, &PayModesBlock::PMCode); repeated >= 0)
    return SetRowError(msg::CodeInUse, repeated, &PayModesBlock::PMCode);
  for (std::size_t i = 0; i < modes.size(); i++)
    if (!Exists<AccountVc>(modes[i].PMAccount))
      return SetRowError(msg::UnknownAccount, static_cast<int>(i), &PayModesBlock::PMAccount, modes[i].PMAccount);
  const Str<2> removed = FindRemovedCode(modes, &PayModesBlock::PMCode, IsPaymentModeUsed);
  return removed.empty() ? 0 : SetRowError(texts::NeededRecords::CodeInUse, 0, &PayModesBlock::PMCode, removed);
}

int CheckCostAccount(CostAccBlock &settings) {
  if (!IsUnknownAccount(settings.CostAcc)) return 0;
  return SetFieldError(msg::UnknownAccount, &CostAccBlock::CostAcc, settings.CostAcc);
}

// Refuses formats in which the program could not read its own dates and amounts again. Dates must also be readable as a
// part of a range, such as 1.1.2003:31.12.2003.
int CheckFormats(FormatsBlock &block) {
  const FormatSettings before = formats;
  bool readsDates = true, readsAmounts = true;
  for (const bool grouping : {false, true}) {
    formats = FormatsOf(block);
    formats.grouping = grouping;
    for (const tLongDate &date : {tLongDate{1, 12, 2003}, {11, 2, 2026}, {31, 1, 1999}})
      readsDates &= TextToDate(SplitRange(DateToText(date)).from) == date;
    for (const m4val &amount : {m4val("1234567.89"), m4val("-1000.5"), m4val("0.01")})
      readsAmounts &= TextToM4Val(M4ValToText(amount, 2)) == amount;
  }
  formats = before;
  if (!readsAmounts) return SetFieldError(msg::FormatNotReadable, &FormatsBlock::DecimalSep);
  return readsDates ? 0 : SetFieldError(msg::FormatNotReadable, &FormatsBlock::DateSep);
}

// A lock date cannot be moved back by mistake: to open locked days again, the user first has to empty the field and
// store.
int CheckLockDates(LockDatesBlock &dates) {
  const auto &stored = Settings<LockDatesBlock>();
  for (const auto date : datesThatMoveOn)
    if (!(dates.*date).empty() && dates.*date < stored.*date) return SetFieldError(msg::LockDateMovedBack, date);
  return 0;
}

// ---- fiscal years ---------------------------------------------------------------------------------------------------

// The last day in this range that has a ledger transaction; empty when there is none.
tLongDate LastTransactionIn(const tLongDate &first, const tLongDate &last) {
  const tLongDate day = first <= last ? FindUpTo(TransactionVc::By::TransDate, last)->TransDate : tLongDate();
  return day >= first ? day : tLongDate();
}

// Returns a day that has transactions, but no longer belongs to the fiscal year that the user has changed or deleted.
// Empty if there is none.
tLongDate TransactionOnLostDay(const FiscalYearsBlock &stored, const FiscalYearsBlock *changed) {
  if (!changed || changed->EndDate < stored.StartDate || changed->StartDate > stored.EndDate)
    return LastTransactionIn(stored.StartDate, stored.EndDate);
  const tLongDate atEnd = LastTransactionIn(DateAddDays(changed->EndDate, 1), stored.EndDate);
  return atEnd.empty() ? LastTransactionIn(stored.StartDate, DateAddDays(changed->StartDate, -1)) : atEnd;
}

int CheckYearsInUse(std::span<const FiscalYearsBlock> years) {
  for (const FiscalYearsBlock &stored : SettingsRows<FiscalYearsBlock>()) {
    const auto changed = std::ranges::find(years, stored.YearHandle, &FiscalYearsBlock::YearHandle);
    const bool isThere = changed != years.end();
    // Transactions are numbered within their fiscal year, so it must not lose days that have transactions.
    const tLongDate day = TransactionOnLostDay(stored, isThere ? &*changed : nullptr);
    if (!day.empty())
      return SetRowError(msg::FiscalYearInUse, isThere ? static_cast<int>(changed - years.begin()) : 0,
                         &FiscalYearsBlock::EndDate, stored.YearCode.str() + ", " + DateToText(day).str());
  }
  return 0;
}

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
  return CheckYearsInUse(years);
}

// ---- number series --------------------------------------------------------------------------------------------------

int CheckSeriesBlock(std::span<const NumberSeries> allSeries, bool mayOverlap) {
  for (int i = 0; i < static_cast<int>(allSeries.size()); i++) {
    const NumberSeries &series = allSeries[i];
    if (series.From == -1) return SetRowError(msg::EnterValue, i, &NumberSeries::From);
    if (series.To == -1) return SetRowError(msg::EnterValue, i, &NumberSeries::To);
    if (series.From > series.To) return SetRowError(msg::FirstAboveLast, i, &NumberSeries::To);
    if (!series.ValidFrom.empty() && !series.ValidTo.empty() && series.ValidFrom > series.ValidTo)
      return SetRowError(msg::StartAfterEnd, i, &NumberSeries::ValidTo);
    for (const NumberSeries &other : allSeries.first(mayOverlap ? 0 : i)) {
      if (series.From > other.To || series.To < other.From) continue;
      const bool beginsWithin = series.From >= other.From;
      return SetRowError(msg::NumberSeriesOverlap, i, beginsWithin ? &NumberSeries::From : &NumberSeries::To);
    }
  }
  return 0;
}

// One check for the number series of all registers, as their settings have the same fields.
template <class Block, bool MayOverlap = false> SettingsRules SeriesRules() {
  static_assert(sizeof(Block) == sizeof(NumberSeries));
  return BlockRowRules<Block>{.check = [](std::span<Block> rows) {
    return CheckSeriesBlock({reinterpret_cast<const NumberSeries *>(rows.data()), rows.size()}, MayOverlap);
  }};
}

// ---- the company ----------------------------------------------------------------------------------------------------

// A new company has exchange rates in Swedish kronor. When the user chooses another country, the rates do not change,
// as the books may be kept in any currency. But a message asks him to correct them.
int CheckCompany(CompanyBlock &company) {
  const bool isNew = company.CountryCode != Settings<CompanyBlock>().CountryCode;
  if (isNew && !textImportRuns && !FitsExchangeRates(company.CountryCode)) ShowLangMessage(msg::RatesDoNotFitCountry);
  return 0;
}

} // namespace

std::span<const SettingsRules> LedgerSettingsRules() {
  static const SettingsRules rules[] = {
      SeriesRules<TransactionNrBlock, true>(), // may overlap, as numbers start anew in each fiscal year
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
      SeriesRules<StockIssueNrBlock>(),
      SeriesRules<ProductionNrBlock>(),
      SeriesRules<ExpenseNrBlock>(),
      SeriesRules<PersPayNrBlock>(),
      SeriesRules<CashInNrBlock>(),
      SeriesRules<CashOutNrBlock>(),
      SeriesRules<BankTransNrBlock>(),
      BlockRowRules<AccConvBlock>{.check = CheckAccountConversions},
      BlockRowRules<ControlAccBlock>{.check = CheckAccountsInRows<&ControlAccBlock::AccNumber>},
      BlockRules<CostAccBlock>{.check = CheckCostAccount},
      BlockRowRules<PayModesBlock>{.check = CheckPaymentModes},
      BlockRules<FormatsBlock>{.check = CheckFormats},
      BlockRules<LockDatesBlock>{.check = CheckLockDates},
      BlockRowRules<FiscalYearsBlock>{.check = CheckFiscalYears},
      BlockRules<CompanyBlock>{.check = CheckCompany,
                               .stored = [](const CompanyBlock &) { AfterHolds(RefreshDesktop); }},
  };
  return rules;
}
