#include "core/date.h"

#include <gtest/gtest.h>

#include <ostream>

void PrintTo(const tLongDate &date, std::ostream *out) { *out << date.year << "-" << date.month << "-" << date.day; }

namespace {

constexpr tLongDate Empty;

class Dates : public testing::Test {
protected:
  void SetUp() override { formats = {.dateSeparator = ".", .dateOrder = 1, .dayWidth = 1, .monthWidth = 1}; }
  void TearDown() override { formats = {}; }
};

TEST_F(Dates, AreWrittenInTheOrderOfTheCompany) {
  const tLongDate date{5, 3, 2005};
  EXPECT_EQ(DateToText(date), "05.03.05");
  EXPECT_EQ(DateToText(Empty), "");
  EXPECT_EQ(DateToLongText(date), "05 text 2783 2005");
  formats.fourDigitYear = 1;
  EXPECT_EQ(DateToText(date), "05.03.2005");
  formats.dayWidth = formats.monthWidth = 0;
  formats.dateSeparator = "/";
  const char *const orders[] = {"3/5/2005", "5/3/2005", "2005/3/5", "3/2005/5", "5/2005/3", "2005/5/3"};
  DefaultEntryDate = {1, 1, 2005};
  for (int order = 0; order < 6; order++) {
    formats.dateOrder = static_cast<std::int16_t>(order);
    EXPECT_EQ(DateToText(date), orders[order]);
    EXPECT_EQ(TextToDate("3/5"), (order == 1 || order >= 4 ? tLongDate{3, 5, 2005} : tLongDate{5, 3, 2005})) << order;
    formats.dayWidth = formats.monthWidth = 1;
    EXPECT_EQ(TextToDate(DateToText(date)), date) << order;
    formats.dayWidth = formats.monthWidth = 0;
  }
}

TEST_F(Dates, AreReadAndCompleted) {
  const struct {
    const char *text;
    tLongDate expected;
  } cases[] = {
      {"5", {5, 6, 2005}},
      {"5.3", {5, 3, 2005}},
      {"5.3.97", {5, 3, 1997}},
      {"31.2.04", {29, 2, 2004}},
      {"31.2.05", {28, 2, 2005}},
      {"0.13.05", {1, 12, 2005}},
      {"5.3.2070", {5, 3, 2070}},
      {"2099-12-31", {31, 12, 2099}},
      {"12/31/2026", {31, 12, 2026}},
      {"20261231", {31, 12, 2026}},
      {"31.2.2026", {28, 2, 2026}},
      {"050399", {5, 3, 1999}},
      {"abc", {10, 6, 2005}},
      {"5.3.05", {5, 3, 2005}},
      {"31122005", {31, 12, 2005}},
      {"5.3.1805", {5, 3, 1805}},
      {"5.3.0026", {5, 3, 2026}},
      {"0026-03-05", {5, 3, 2026}},
      {"1.2.2005 14:30", {1, 2, 2005}},
  };
  DefaultEntryDate = {10, 6, 2005};
  for (const auto &[text, expected] : cases) EXPECT_EQ(TextToDate(text), expected) << text;
  DefaultEntryDate = {1, 1, 96};
  EXPECT_EQ(TextToDate("5.3.05"), (tLongDate{5, 3, 2005}));
  EXPECT_EQ(TextToDate("5.3.97"), (tLongDate{5, 3, 1997}));
}

TEST_F(Dates, AYearInFullTellsTheOrder) {
  for (int order = 0; order < 6; order++) {
    formats.dateOrder = static_cast<std::int16_t>(order);
    for (const char *text : {"2026-03-25", "25.3.2026", "3/25/2026", "20260325", "25032026"})
      EXPECT_EQ(TextToDate(text), (tLongDate{25, 3, 2026})) << text << " in order " << order;
  }
}

TEST_F(Dates, AreCompared) {
  EXPECT_EQ(DateCompare(Empty, {1, 1, 1980}), -1);
  EXPECT_EQ(DateCompare(Empty, {7, 7, 0}), 0) << "day and month of an empty date mean nothing";
  EXPECT_EQ(DateCompare({1, 12, 2004}, {2, 1, 2004}), 1);
  const tLongDate from{1, 1, 2005}, to{31, 12, 2005};
  EXPECT_TRUE(DateInRange(from, from, to) && DateInRange(to, from, to) && DateInRange(Empty, Empty, to));
  EXPECT_TRUE(DateInRange({1, 1, 2006}, from, Empty));
  EXPECT_FALSE(DateInRange({1, 1, 2006}, from, to) || DateInRange(Empty, from, to));
}

TEST_F(Dates, AreCounted) {
  EXPECT_EQ(DateAddDays({28, 2, 2004}, 1), (tLongDate{29, 2, 2004}));
  EXPECT_EQ(DateAddDays({31, 12, 2019}, 60), (tLongDate{29, 2, 2020}));
  EXPECT_EQ(DateAddDays({1, 3, 2005}, -1), (tLongDate{28, 2, 2005}));
  EXPECT_TRUE(DateAddDays(Empty, 5).empty());
  EXPECT_EQ(DateAddDays({1, 3, 2005}, INT32_MAX), (tLongDate{31, 12, 9999}));
  EXPECT_EQ(DateDiffDays({1, 3, 2020}, {28, 2, 2020}), 2);
  EXPECT_EQ(DateDiffDays(Empty, {28, 2, 2020}), 0);
  EXPECT_EQ(DateAddMonths({31, 1, 2005}, 1), (tLongDate{31, 2, 2005}));
  EXPECT_EQ(DateAddMonths({15, 1, 2005}, -1), (tLongDate{15, 12, 2004}));
  EXPECT_EQ(DateAddMonths({15, 1, 2005}, 25), (tLongDate{15, 2, 2007}));
  EXPECT_EQ(DateToDayNumber({1, 1, 1980}), 1);
  EXPECT_EQ(DaysBeforeMonth(1900, 13), 365);
  EXPECT_EQ(DaysInMonth(2000, 2), 29);
  EXPECT_EQ(DaysInMonth(2005, 13), 0);

  tLongDate date{1, 1, 1980};
  for (int number = 1; number < 60000; number++) {
    ASSERT_EQ(DateToDayNumber(date), number);
    ASSERT_EQ(DayNumberToDate(number), date);
    if (++date.day > DaysInMonth(date.year, date.month)) date.day = 1, date.month++;
    if (date.month > 12) date.month = 1, date.year++;
  }
}

} // namespace
