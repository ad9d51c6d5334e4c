// Number series, lock dates and fiscal years.
#include "ledger/records/numbers.h"

#include "blocks/CompanyBlock.h"
#include "blocks/ExpenseNrBlock.h"
#include "blocks/FiscalYearsBlock.h"
#include "blocks/FormatsBlock.h"
#include "blocks/LastNumbersBlock.h"
#include "blocks/LockDatesBlock.h"
#include "blocks/TransactionNrBlock.h"
#include "database/records/session.h"
#include "ledger/door.h"
#include "ledger/records/documentkinds.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"
#include "messages/Records.h"
#include "messages/Sales.h"
#include "messages/Settings.h"
#include "registers/AccAmountVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/TransactionVc.h"
#include "support/company.h"
#include "support/values.h"

#include <gmock/gmock.h>

namespace {

constexpr Register invoices = InvoiceVc::number, transactions = TransactionVc::number;

class Numbers : public testing::Test {
protected:
  Numbers() {
    AddRules(LedgerSettingsRules());
    FiscalYearsBlock years[] = {{.YearCode = "04", .StartDate = D(2004, 1, 1), .EndDate = D(2004, 12, 31)},
                                {.YearCode = "05", .StartDate = D(2005, 1, 1), .EndDate = D(2005, 12, 31)}};
    EXPECT_EQ(StoreBlock(FiscalYearsBlock::number, years, sizeof years), 0);
  }
  static int store(BlockNumber block, std::vector<NumberSeries> series) {
    return StoreBlock(block, series.data(), static_cast<int>(series.size() * sizeof(NumberSeries)));
  }
  static void addInvoice(std::int32_t number) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = number;
    InsertRecordUnchecked(invoice);
  }
  static std::int32_t next(const tLongDate &date = {}, std::int32_t within = 0) {
    return NextSerialNumber(invoices, date, within);
  }
  static int lastMessage() { return shownMessages.empty() ? 0 : shownMessages.back().number; }
  Company company;
};

TEST_F(Numbers, GoOnAfterTheHighestOfTheirSeries) {
  EXPECT_EQ(next(), 1);
  addInvoice(120), addInvoice(140);
  EXPECT_EQ(next(), 141);
  store(187, {{.From = 100, .To = 199}, {.From = 1000, .To = 1001}});
  EXPECT_EQ(next(), 141) << "gaps stay";
  EXPECT_EQ(next({}, 1000), 1000) << "in another series";
  EXPECT_EQ(next({}, 500), -1) << "in none";
  addInvoice(199);
  EXPECT_EQ(next(), 1000) << "the first series is full";
  addInvoice(1001);
  EXPECT_EQ(next(), -1);
}

TEST_F(Numbers, BelongToTheSeriesOfTheDay) {
  store(187,
        {{.From = 1, .To = 999, .ValidTo = D(2004, 12, 31)}, {.From = 1000, .To = 1999, .ValidFrom = D(2005, 1, 1)}});
  EXPECT_EQ(next(D(2004, 12, 31)), 1);
  EXPECT_EQ(next(D(2005, 1, 1)), 1000);
  EXPECT_EQ(next(), 1000) << "without a day it is today";
  EXPECT_TRUE(IsNumberInSeries(invoices, 1500, D(2005, 1, 1)));
  EXPECT_FALSE(IsNumberInSeries(invoices, 1500, D(2004, 12, 31)));
  EXPECT_TRUE(IsNumberInSeries(invoices, 1500, {}));
  EXPECT_FALSE(IsNumberInSeries(invoices, 2000, D(2005, 1, 1)));
  EXPECT_TRUE(IsNumberInSeries(OrderVc::number, 2000, D(2005, 1, 1))) << "orders have no series";
  EXPECT_FALSE(IsNumberInSeries(OrderVc::number, -1, D(2005, 1, 1)));
  EXPECT_EQ(FindSeriesRange(invoices, 1500)->From, 1000);
  EXPECT_FALSE(FindSeriesRange(invoices, 2500));
}

TEST_F(Numbers, ComeFromTheSeriesThatTheUserOrTheCompanyPrefers) {
  store(187, {{.From = 1, .To = 99}, {.From = 100, .To = 199}, {.From = 200, .To = 299}});
  RememberedSettings<LastNumbersBlock>().PrefInvoiceNr = 150;
  EXPECT_EQ(next(), 100);
  EXPECT_EQ(next({}, 1), 1);
  CurrentSession().firstNumbers[invoices] = 201;
  EXPECT_EQ(next(), 200);
  EXPECT_EQ(next({}, 1), 200) << "an office keeps to its own series";
}

TEST_F(Numbers, AndDatesAreWrittenSoThatTheyCanBeReadAgain) {
  const FormatsBlock usual{.DateOrder = 2,
                           .DayWidth = 1,
                           .MonthWidth = 1,
                           .LongYear = 1,
                           .DateSep = "-",
                           .DecimalSep = ",",
                           .ThousandSep = " "};
  const auto refusal = [&](auto change) {
    FormatsBlock block = usual;
    change(block);
    shownMessages.clear();
    return StoreSettings(block) ? lastMessage() : 0;
  };
  EXPECT_EQ(refusal([](auto &) {}), 0);
  EXPECT_EQ(refusal([](auto &block) { block.DateSep = "", block.LongYear = 0; }), 0);
  EXPECT_EQ(refusal([](auto &block) { block.DateSep = "", block.MonthWidth = 0; }), msg::FormatNotReadable);
  EXPECT_EQ(refusal([](auto &block) { block.DateSep = ":"; }), msg::FormatNotReadable) << "it parts a period";
  EXPECT_EQ(refusal([](auto &block) { block.DateSep = " "; }), msg::FormatNotReadable);
  EXPECT_EQ(refusal([](auto &block) { block.ThousandSep = ","; }), msg::FormatNotReadable);
  EXPECT_EQ(refusal([](auto &block) { block.DecimalSep = "5"; }), msg::FormatNotReadable);
  InitDefaultFormats();
}

// A user's starting number selects a number series. When that series has ended, the series that is valid on the date is
// used.
TEST_F(Numbers, GoOnInTheSeriesOfTheDayOnceThatOfTheUserHasEnded) {
  CurrentSession().firstNumbers[invoices] = 5;
  std::vector<NumberSeries> series{{.From = 1, .To = 99, .ValidTo = D(2004, 12, 31)},
                                   {.From = 100, .To = 199, .ValidFrom = D(2005, 1, 1)}};
  store(187, series);
  EXPECT_EQ(next(D(2004, 12, 31)), 1);
  EXPECT_EQ(next(D(2005, 1, 1)), 100);
  series.push_back({.From = 500, .To = 599, .ValidFrom = D(2005, 1, 1)});
  store(187, series);
  Record<InvoiceVc> invoice(InvoiceVc{.SerNr = -1, .TransDate = D(2005, 1, 1)});
  EXPECT_EQ(CheckNumber<InvoiceVc>(*invoice, nullptr), -1);
  EXPECT_EQ(shownMessages.back(), (ShownMessage{msg::SeveralNumberSeries, "100-199, 500-599"}));
}

TEST_F(Numbers, OfLedgerTransactionsCountAnewInEachYear) {
  Record<TransactionVc> transaction;
  transaction->SourceType = FiscalYearHandle(D(2004, 6, 1));
  transaction->Number = 500;
  InsertRecordUnchecked(transaction);
  EXPECT_EQ(NextSerialNumber(transactions, D(2004, 12, 31)), 501);
  EXPECT_EQ(NextSerialNumber(transactions, D(2005, 1, 1)), 1);
  EXPECT_EQ(NextSerialNumber(transactions, D(2006, 1, 1)), -1);
}

TEST_F(Numbers, AreCheckedWithTheDate) {
  store(187, {{.From = 1, .To = 2}});
  LockDatesBlock dates{.SubLedgerLockDate = D(2004, 12, 31)};
  StoreSettings(dates);
  const struct {
    std::int32_t number;
    tLongDate date;
    int message;
  } cases[] = {
      {-1, D(2005, 1, 1), 0},
      {2, D(2005, 1, 1), 0},
      {3, D(2005, 1, 1), msg::OutsideNumberSeries},
      {1, D(2005, 1, 1), msg::RecordExists},
      {-1, D(2004, 12, 31), msg::DateLocked},
      {-1, {}, msg::EnterDate},
  };
  addInvoice(1);
  for (const auto &[number, date, message] : cases) {
    shownMessages.clear();
    InvoiceVc invoice{.SerNr = number, .TransDate = date};
    EXPECT_EQ(CheckNumberAndDate<InvoiceVc>(invoice, nullptr), message ? -1 : 0) << number;
    EXPECT_EQ(lastMessage(), message) << number;
  }
  addInvoice(2);
  InvoiceVc invoice{.SerNr = -1, .TransDate = D(2005, 1, 1)};
  EXPECT_EQ(CheckNumberAndDate<InvoiceVc>(invoice, nullptr), -1);
  EXPECT_EQ(lastMessage(), msg::NumberSeriesFull);
  const InvoiceVc stored{.SerNr = 1, .TransDate = D(2005, 1, 1)};
  invoice = stored;
  EXPECT_EQ(CheckNumberAndDate(invoice, &stored), 0) << "it is there because it is this one";
}

TEST_F(Numbers, GoBackWhenTheRecordIsRefused) {
  const RegisterRules rules[] = {
      Rules<InvoiceVc>{.validate = [](InvoiceVc &invoice, const InvoiceVc *stored, Occasion) {
        const int error = CheckNumberAndDate(invoice, stored);
        return error ? error : invoice.CustCode.empty() ? SetFieldError(msg::EnterCustomer, &InvoiceVc::CustCode) : 0;
      }}};
  AddRules(rules);
  Record<InvoiceVc> invoice;
  invoice->SerNr = -1, invoice->TransDate = D(2005, 1, 1);
  EXPECT_EQ(InsertRecord(invoice), -1);
  EXPECT_EQ(invoice->SerNr, -1);
  invoice->CustCode = "ACME";
  EXPECT_EQ(InsertRecord(invoice), 0);
  EXPECT_EQ(invoice->SerNr, 1);
}

TEST_F(Numbers, SeriesMustNotOverlap) {
  const struct {
    std::vector<NumberSeries> series;
    int message, row, column;
  } cases[] = {
      {{{.From = 1, .To = 9}, {.From = 10, .To = 10}}, 0, 0, 0},
      {{{.From = -1, .To = 9}}, msg::EnterValue, 0, 0},
      {{{.From = 1, .To = -1}}, msg::EnterValue, 0, 4},
      {{{.From = 9, .To = 1}}, msg::FirstAboveLast, 0, 4},
      {{{.From = 1, .To = 9, .ValidFrom = D(2005, 2, 1), .ValidTo = D(2005, 1, 1)}}, msg::StartAfterEnd, 0, 14},
      {{{.From = 10, .To = 19}, {.From = 15, .To = 25}}, msg::NumberSeriesOverlap, 1, 0},
      {{{.From = 10, .To = 19}, {.From = 5, .To = 10}}, msg::NumberSeriesOverlap, 1, 4},
      {{{.From = 10, .To = 19}, {.From = 5, .To = 25}}, msg::NumberSeriesOverlap, 1, 4}, // contains the other series
  };
  for (const auto &[series, message, row, column] : cases) {
    shownMessages.clear();
    EXPECT_EQ(store(187, series), message ? -1 : 0);
    EXPECT_EQ(lastMessage(), message);
    if (!message) continue;
    EXPECT_EQ(errorPosition.row, row);
    EXPECT_EQ(errorPosition.column, column);
  }
  for (const auto &[block, mayOverlap] :
       {std::pair(TransactionNrBlock::number, true), {ExpenseNrBlock::number, false}}) {
    EXPECT_EQ(store(block, {{.From = 10, .To = 19}, {.From = 15, .To = 25}}) == 0, mayOverlap);
    EXPECT_EQ(store(block, {{.From = 9, .To = 1}}), -1);
  }
  AddNumberSeriesEntry(invoices, {.From = 1, .To = 9, .SeriesText = "is there"});
  AddNumberSeriesEntry(invoices, {.From = 20, .To = 29});
  EXPECT_EQ(NumberSeriesOf(invoices).size(), 3u);
}

TEST_F(Numbers, LockedDaysAreClosed) {
  LockDatesBlock dates{
      .LedgerLockDate = D(2004, 12, 31), .LedgerLockDate2 = D(2005, 1, 31), .ChangeAfterDate = D(2005, 3, 31)};
  EXPECT_EQ(StoreSettings(dates), 0);
  EXPECT_TRUE(IsDateLocked(D(2004, 12, 31), transactions));
  EXPECT_FALSE(IsDateLocked(D(2005, 1, 1), transactions));
  EXPECT_FALSE(IsDateLocked(D(2004, 12, 31), invoices)) << "they have a lock date of their own, which is not set";
  EXPECT_TRUE(IsDateBeforeSecondLock(D(2005, 1, 31), transactions));
  EXPECT_FALSE(IsDateBeforeSecondLock(D(2005, 1, 31), AccAmountVc::number));
  EXPECT_FALSE(IsDateOpenForChange(D(2005, 4, 1))) << "the company does not allow it";
  CompanyBlock settings{.AllowLateChanges = 1};
  StoreSettings(settings);
  EXPECT_TRUE(IsDateOpenForChange(D(2005, 4, 1)));
  EXPECT_FALSE(IsDateOpenForChange(D(2005, 3, 31)));

  dates.LedgerLockDate = D(2004, 11, 30);
  EXPECT_EQ(StoreSettings(dates), -1);
  EXPECT_EQ(lastMessage(), msg::LockDateMovedBack);
  dates.LedgerLockDate = {};
  EXPECT_EQ(StoreSettings(dates), 0) << "but it can be taken away";
}

TEST_F(Numbers, FiscalYearsFollowEachOtherAndKeepTheirHandles) {
  const auto years = SettingsRows<FiscalYearsBlock>();
  EXPECT_EQ(years[0].YearHandle, 50);
  EXPECT_EQ(years[1].YearHandle, 60);
  EXPECT_EQ(FiscalYearHandle(D(2004, 12, 31)), 50);
  EXPECT_EQ(FiscalYearHandle(D(2006, 1, 1)), NoFiscalYear);
  EXPECT_EQ(GetFiscalYearDates(D(2005, 5, 5)).last, D(2005, 12, 31));
  EXPECT_TRUE(GetFiscalYearDates(D(2006, 1, 1)).first.empty());

  std::vector<FiscalYearsBlock> more(years.begin(), years.end());
  const auto store = [&] {
    return StoreBlock(FiscalYearsBlock::number, more.data(), static_cast<int>(more.size() * sizeof more[0]));
  };
  more.push_back({.YearCode = "06", .StartDate = D(2006, 1, 2), .EndDate = D(2006, 12, 31)});
  EXPECT_EQ(store(), -1);
  EXPECT_EQ(lastMessage(), msg::FiscalYearsWithGap);
  more[2].StartDate = D(2006, 1, 1), more[2].YearCode = "04";
  EXPECT_EQ(store(), -1);
  EXPECT_EQ(lastMessage(), msg::CodeInUse);
  // After thirty more fiscal years, each still has a handle of its own, and no handle is equal to the SourceType of a
  // document.
  more[2].YearCode = "06";
  for (int year = 2007; year < 2035; year++)
    more.push_back({.YearCode = std::to_string(year), .StartDate = D(year, 1, 1), .EndDate = D(year, 12, 31)});
  EXPECT_EQ(store(), 0);
  std::set<int> handles;
  for (const auto &year : SettingsRows<FiscalYearsBlock>()) handles.insert(year.YearHandle);
  EXPECT_EQ(handles.size(), 31u);
  EXPECT_GT(*handles.begin(), NoFiscalYear);
  EXPECT_LE(*handles.rbegin(), LastFiscalYearHandle);
}

TEST_F(Numbers, MonthsCountFrom1980) {
  EXPECT_EQ(MonthIndex(D(1998, 3, 15)), 218);
  EXPECT_EQ(MonthIndex(D(1980, 1, 1)), 0);
  EXPECT_EQ(MonthIndex({}), 0);
}

} // namespace
