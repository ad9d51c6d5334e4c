// The values that the windows of reports propose.
#include "windows/jobs/specifications.h"

#include "blocks/FiscalYearsBlock.h"
#include "blocks/PeriodsBlock.h"
#include "blocks/PlanDelBlock.h"
#include "classes/reports.h"
#include "definitions/language.h"
#include "output/runs.h"
#include "support/company.h"
#include "values/Medium.h"
#include "values/PlannedDeliveryKind.h"
#include "windows/jobs/needs.h"

#include <gtest/gtest.h>

std::pair<tLongDate, tLongDate> FiscalYearOf(const tLongDate &date) { return {{1, 1, date.year}, {31, 12, date.year}}; }

namespace {

class Specifications : public testing::Test {
protected:
  Specifications() {
    formats.dateSeparator = ".", formats.dateOrder = 1, formats.fourDigitYear = 1;
    storeRows<FiscalYearsBlock>({{"04", {1, 1, 2004}, {31, 12, 2004}, 1}, {"05", {1, 1, 2005}, {31, 12, 2005}, 2}});
    company.screen.machine.setClock(2005, 3, 15);
  }
  template <class Row> void storeRows(std::vector<Row> rows) {
    ASSERT_EQ(StoreBlock(Row::number, rows.data(), static_cast<int>(rows.size() * sizeof(Row))), 0);
  }

  Company company;
  RcVc spec;
};

} // namespace

TEST_F(Specifications, AreEmptiedButKnowWhatToRun) {
  spec.rn = 8, spec.Media = Medium::window;
  spec.SelText1 = "A:B", spec.Opt4 = 7, spec.SerFrom = 12;
  const ::Run runs[] = {{.number = 123, .body = [](RcVc &) {}, .propose = [](RcVc &spec) { spec.SelDate1 = Today(); }}};
  reports.add(runs);
  InitReportSpec(spec, RepExchRatesClass);
  EXPECT_EQ(spec.rn, 8);
  EXPECT_EQ(spec.Media, Medium::window);
  EXPECT_TRUE(spec.SelText1.empty());
  EXPECT_EQ(spec.Opt4, 0);
  EXPECT_EQ(spec.Opt31, 1);
  EXPECT_EQ(spec.SerFrom, -1);
  EXPECT_TRUE(spec.RcAmount1.isBlank());
  EXPECT_EQ(spec.SelDate1, (tLongDate{15, 3, 2005}));
}

// A new company has periods for ten years. The proposed period has to be the one of today, not always the first.
TEST_F(Specifications, ThePeriodIsTheFirstOneOfTodayOrTheFiscalYear) {
  InitReportSpec(spec, RepSalesJournalClass);
  EXPECT_EQ(spec.Period2Str, "1.1.2005:31.12.2005");
  EXPECT_EQ(spec.sEndDate, (tLongDate{31, 12, 2005}));
  storeRows<PeriodsBlock>({{{1, 2, 2005}, {28, 2, 2005}, "FEB"},
                           {{1, 3, 2005}, {31, 3, 2005}, "MAR"},
                           {{1, 1, 2005}, {31, 3, 2005}, "Q1"}});
  EXPECT_EQ(DefaultPeriodText(), "1.3.2005:31.3.2005");
  storeRows<PeriodsBlock>({{{1, 2, 2005}, {28, 2, 2005}, "FEB"}});
  EXPECT_EQ(DefaultPeriodText(), "1.1.2005:31.12.2005");
}

TEST_F(Specifications, PeriodsAreTypedByCodeOrDates) {
  storeRows<PeriodsBlock>({{{1, 3, 2005}, {31, 3, 2005}, "MAR"}});
  tLongDate from{5, 5, 2005}, to{6, 6, 2005};
  EXPECT_EQ(GetPeriodDates("7.5.2005:", from, to), "7.5.2005:6.6.2005"); // without an end date `to` keeps its value
  EXPECT_EQ(GetPeriodDates("mar", from, to), "1.3.2005:31.3.2005");
  EXPECT_EQ(to, (tLongDate{31, 3, 2005}));
  for (const char *period : {"mar", "1.3.2005:31.3.2005", " 0103 : 3103 ", "1.3.2005:", "7.5.2005", ""})
    EXPECT_TRUE(IsPeriod(period)) << period;
  for (const char *period : {"march", "1.3.2005:32.3.2005", "1.3.226:31.3.2005", "1.3.2005:31.3.2005:1.4.2005"})
    EXPECT_FALSE(IsPeriod(period)) << period;
}

TEST_F(Specifications, PlannedDeliveriesAreTypedSoWhereTheyAreDates) {
  storeRows<PeriodsBlock>({{{1, 3, 2005}, {31, 3, 2005}, "MAR"}});
  PlanDelBlock form{.PlanDelKind = PlannedDeliveryKind::date};
  ASSERT_EQ(StoreBlock(PlanDelBlock::number, &form, sizeof form), 0);
  int windows = 0;
  for (const WindowDesc &window : TheLanguage().windows)
    for (const FieldItem &field : window.fields) {
      if (field.caption != "Planned deliveries") continue;
      spec.SelText7 = "mar";
      EXPECT_TRUE(TakePeriod(spec, window.windowClass, {.offset = field.offset}));
      EXPECT_EQ(spec.SelText7, "1.3.2005:31.3.2005") << window.windowClass;
      windows++;
    }
  EXPECT_GT(windows, 0);
}

TEST_F(Specifications, TheDayIsTheOneThatItIs) {
  company.screen.machine.setClock(2005, 12, 31);
  Today();
  company.screen.machine.setClock(2006, 1, 2); // the program stays open over New Year
  tLongDate from, to;
  EXPECT_EQ(GetPeriodDates("0101 : 3101", from, to), "1.1.2006:31.1.2006");
}
