// Small report bodies on every medium, against what they should write.
#include "output/report.h"

#include "core/userbreak.h"
#include "output/medium.h"
#include "output/runs.h"
#include "output/textfile.h"
#include "support/company.h"
#include "texts/SalesJournal.h"

#include <gtest/gtest.h>

namespace {

// Reports for tests, by their numbers.
const Run bodies[] = {
    {1001,
     [](RcVc &) {
       const m4val amount("1234567.5");
       const tLongDate date{5, 3, 2005};
       Report report("All kinds of values");
       report.line().at(0, "text").at(60, Str<20>("field")).at(100, std::int32_t(7)).at(130, std::int16_t(-3));
       report.line().at(0, date).right(200, amount).right(300, {amount, ftDec3}).right(480, m4val::blank());
       report.rule();
       report.line(10);
       // The first -1 becomes an empty field, because an std::int32_t of -1 is left blank unless
       // ftLong is given.
       report.line().label(0, texts::SalesJournal::Title).at(60, std::int32_t(-1)).at(100, {std::int32_t(-1), ftLong});
     }},
    {1002,
     [](RcVc &) {
       Report report("Lines that stay open");
       // Both variables live to the end of the body, yet the next line() or rule() ends their
       // lines, so a, b and then c with d come out in order.
       auto first = report.line();
       first.at(0, "a");
       report.line().at(0, "b");
       auto third = report.line();
       third.at(0, "c").at(10, "d");
       report.rule();
     }},
    {1003,
     [](RcVc &) {
       Report report("Broken off");
       for (int i = 0; i < 5; i++) {
         report.line().at(0, "x");
         if (i == 2) userBreak = true;
       }
     }},
};

// Registers the bodies above and fixes the date format, so that day 5 of month 3 in 2005 reads
// 2005-03-05.
class Reports : public testing::Test {
protected:
  Reports() {
    reports.add(bodies);
    formats.dateOrder = 2;
    formats.dateSeparator = "-";
    formats.fourDigitYear = formats.dayWidth = formats.monthWidth = 1;
  }

  void run(int number, int medium) {
    // RunReportWithOutput() takes no arguments: the number and the medium reach it through
    // currentRun, which is cleared first so that nothing of the last run stays.
    currentRun = {};
    currentRun.rn = static_cast<std::int16_t>(number);
    currentRun.Media = static_cast<std::int16_t>(medium);
    RunReportWithOutput();
  }
  std::string inFile(int number) {
    company.screen.dialogs.files = {(company.screen.folder / "out.txt").string()};
    run(number, Medium::textFile);
    return company.screen.folder.read("out.txt");
  }

  Company company;
};

TEST_F(Reports, WriteTheSameFieldsToFilesAndMemory) {
  struct {
    int report;
    std::string lines;
  } const cases[] = {
      {1001, "text\tfield\t7\t-3\t\r"
             "2005-03-05\t1234567.50\t1234567.5\t\t\r"
             "\r"
             "Sales journal\t\t-1\t\r"},
      {1002, "a\t\rb\t\rc\td\t\r"},
  };
  for (const auto &[report, lines] : cases) {
    run(report, textInMemory);
    EXPECT_EQ(TextInMemory(), lines);
    std::string file = inFile(report);
    // The file has one more empty line at its end and a line feed after each carriage return;
    // without these it must equal the text in memory. The ASSERT comes first, because size() - 2
    // would wrap to a huge number on an empty file.
    ASSERT_TRUE(file.ends_with("\r\n"));
    file.resize(file.size() - 2);
    std::erase(file, '\n');
    EXPECT_EQ(file, lines);
  }
}

} // namespace
