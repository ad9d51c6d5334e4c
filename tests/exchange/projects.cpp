// Projects in text files.
#include "exchange/projects/door.h"
#include "files.h"
#include "messages/Moving.h"
#include "modules/projects/budgets.h"
#include "modules/projects/door.h"
#include "registers/InvoiceVc.h"
#include "registers/ProjectVc.h"
#include "registers/TimeEntryVc.h"
#include "registers/UserVc.h"
#include "support/values.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class ProjectFiles : public testing::Test, protected TextFiles {
protected:
  ProjectFiles() {
    for (const auto rules : {ProjectRules, ProjectWorkRules, ProjectInvoiceRules}) AddRules(rules());
    JoinProjectFiles();
  }
  void take(std::string text) {
    std::ranges::replace(text, '|', '\t');
    ASSERT_TRUE(import("format\n2\t46\n\n" + text));
  }
  // Invoice number, sum and margin of each transaction.
  static std::vector<std::tuple<int, m4val, m4val>> work() {
    std::vector<std::tuple<int, m4val, m4val>> all;
    for (auto &one : Walk(ProjTransVc::By::InvKey)) all.emplace_back(one->InvNr, one->Sum, one->Margin);
    return all;
  }

  const std::string sheet = "TimeSheets\n7|2005-03-01|1|0|Week 9\n2005-03-01|ANN|P1|ADVICE|2|Visit\n\n\n";
};

TEST_F(ProjectFiles, OldBudgetsBecomeWorkAndPlannedRows) {
  const std::string hours = "P1|ADVICE|Advice|2||10|Bridge\nANN|20|8|2|50|6|100||400\nBO|0\n\n";
  take("timebud\n" + hours + hours + "\ncostbud\nP1|KM|Driving\nCar|300|100|2||10|220\n\n\n");
  using Work = std::tuple<int, m4val, m4val>;
  EXPECT_THAT(work(), ElementsAre(Work(-2, 180, 80), Work(-2, 180, 80), Work(-1, 590, 290), Work(-1, 590, 290),
                                  Work(-1, 220, Blank)));
  const auto budget = Find<ProjBudgetVc>("P1");
  ASSERT_EQ(budget.rows().size(), 3u);
  EXPECT_EQ(budget.rows()[0].RateMode, BudgetRowPriceMode::asWorked);
  EXPECT_EQ(budget->TimeSum + budget->OtherSum, 1800 + 1800 + 600);
}

TEST_F(ProjectFiles, ASheetIsPricedByWhatFollowsItInTheFileAndCanBeExported) {
  take(sheet + sheet + "projects\nP1|ACME\nEVA\n\ntbbu\nP1\nADVICE|||1|90\n\n\n");
  EXPECT_THAT(work(), ElementsAre(std::tuple<int, m4val, m4val>(-1, 180, 180)));
  EXPECT_THAT(exported({.rn = 146, .SelText1 = "7"}),
              testing::MatchesRegex("7\t[^\t]+\tWeek 9\t[^\t]+\tANN\tP1\tADVICE\t2.00\tVisit\tEVA\t?\r\n\r\n"));
  EXPECT_EQ(exported({.rn = 146, .SelText1 = "8"}), "\r\n");
}

TEST_F(ProjectFiles, AProjectWithoutACodeIsNamedAndLeftOut) {
  take("pr2\n|ACME|Bridge\n\nP2|ACME|Tunnel\n\n\n");
  EXPECT_EQ(CountRecords(ProjectVc::number), 1);
  EXPECT_EQ(Find<ProjectVc>("P2")->ShowName, 1) << "as in a window";
  EXPECT_EQ(shownMessages.back().number, msg::RecordsWithoutCode);
}

TEST_F(ProjectFiles, WorkThatNoDocumentHasBroughtIsWorthTheSame) {
  Record<UserVc> ann(UserVc{.UserCode = "ANN", .HourCost = 40});
  StoreRecord(ann);
  Record<ItemVc> advice(ItemVc{.Code = "ADVICE", .ItemType = ItemKind::time});
  StoreRecord(advice);
  take(sheet + "projects\nP1|ACME\nEVA\n\ntbbu\nP1\nADVICE|||1|90\n\n\n");
  const auto hour = WorkOfRow(WorkSource::timeSheet, 7, 0);
  const std::string morning = "|2005-03-01|||ADVICE|P1|ANN|2\n";
  take("tbiv\n" + morning + morning + "|2005-03-02|3||TRAVEL|P1||4||||||||||||60\n\n");
  for (const int row : {-1, -2}) {
    const auto sent = WorkOfRow(WorkSource::timeSheet, -1, row);
    EXPECT_THAT((std::array{sent->Price, sent->Sum, sent->Margin, sent->UnitCost, sent->InvQty}),
                ElementsAre(hour->Price, hour->Sum, hour->Margin, hour->UnitCost, hour->InvQty));
    EXPECT_FALSE(IsInvoiced(*sent));
  }
  const auto cost = WorkOfRow(WorkSource::expense, -1, -1);
  EXPECT_THAT((std::array{cost->Price, cost->Sum, cost->Margin}), ElementsAre(60, 240, 0)) << "is sold on at its cost";
}

TEST_F(ProjectFiles, ARestoreMakesNothingUpAndKeepsThePrepayments) {
  Record<TimeSheetVc> writtenOff(TimeSheetVc{.SerNr = 1, .OKFlag = 1});
  AddRow(*writtenOff, {.EMCode = "ANN", .PRCode = "P1", .Qty = 1, .RowKind = 1});
  StoreRecord(writtenOff);
  Record<ProjectVc> project(ProjectVc{.Code = "P1", .PrepaidInvoiced = 900}); // 400 of it on a deleted invoice
  StoreRecord(project);
  Record<InvoiceVc> invoice(InvoiceVc{.SerNr = 1, .PRCode = "P1"});
  AddRow(*invoice, {.RowKind = 5, .Sum = 500});
  StoreRecord(invoice);
  const std::string text = backup();
  for (const Register number : {TimeSheetVc::number, ProjectVc::number, InvoiceVc::number}) DeleteAllRecords(number);

  ASSERT_TRUE(import(text));
  EXPECT_EQ(Find<ProjectVc>("P1")->PrepaidInvoiced, 900);
  EXPECT_EQ(CountRecords(ProjTransVc::number), 0);
  EXPECT_EQ(CountRecords(TimeEntryVc::number), 1);
}

} // namespace
