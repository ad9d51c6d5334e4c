/*
 * Checks a queue of report jobs: jobs are added, removed by position and run in order, and one
 * that was broken off stays for the next round. The fixture registers reports 57, 58 and 59 and
 * queues them, and each body notes its number in ran; breakAt picks the one that breaks itself
 * off. The queue outlives a test, so the fixture empties it at the end.
 */
#include "output/jobqueue.h"

#include "blocks/RepDefsBlock.h"
#include "core/userbreak.h"
#include "messages/Reports.h"
#include "output/reports.h"
#include "support/messages.h"
#include "texts/BalanceSheet.h"

namespace {

using testing::ElementsAre;

struct JobQueue : ReportTest {
  std::vector<int> ran;
  int breakAt = 0;

  JobQueue() {
    for (const std::int16_t number : {57, 58, 59}) {
      const ::Run runs[] = {{number, [this](RcVc &spec) {
                               ran.push_back(spec.rn);
                               if (spec.rn == breakAt) userBreak = true;
                             }}};
      reports.add(runs);
      EXPECT_TRUE(QueueReportJob({.Media = Medium::queue, .rn = number}, textInMemory));
    }
  }
  ~JobQueue() override {
    while (QueuedJob(0)) RemoveQueuedJob(0);
  }
};

TEST_F(JobQueue, RunsItsReportsOneAfterTheOther) {
  EXPECT_THAT(QueuedJobNames(), ElementsAre("Sales journal", "Order values and margins", "Quotation journal"));
  // Position 1 is report 58, so 57 and 59 remain. There is no position 7, and removing it changes
  // nothing.
  RemoveQueuedJob(1);
  RemoveQueuedJob(7);
  int changes = 0;
  breakAt = 57;
  RunQueuedReportJobs([&] { changes++; });
  EXPECT_THAT(ran, ElementsAre(57));
  EXPECT_EQ(QueuedJobNames().size(), 2u) << "what was broken off, or got no printer, still waits";
  breakAt = 0;
  RunQueuedReportJobs([&] { changes++; });
  EXPECT_THAT(ran, ElementsAre(57, 57, 59));
  EXPECT_EQ(changes, 3);
  EXPECT_EQ(QueuedJob(0), nullptr);
}

TEST_F(JobQueue, HoldsThirty) {
  // Three jobs come from the fixture, so 27 more make thirty and the next one is refused with a
  // message.
  for (int i = 3; i < 30; i++) EXPECT_TRUE(QueueReportJob({}, textInMemory));
  EXPECT_FALSE(QueueReportJob({}, textInMemory));
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::ReportQueueFull, ""}));
}

TEST_F(JobQueue, FavouritesKeepASelection) {
  const RepDefsBlock rows[] = {
      {.RepNr = 57, .RangeText = "1:9"}, {.RepNr = 57, .RangeText = "2"}, {.RepNr = 21, .RangeText = "3"}};
  StoreBlockHandle(RepDefsBlock::number, OwnedHandle(M4HandleFrom(rows, sizeof rows)).get());
  const ::Run runs[] = {{.number = 21, .body = [](RcVc &) {}, .title = texts::BalanceSheet::Title}};
  reports.add(runs);
  // Report 57 has two rows and the first one counts; 21 has a title, which goes before its stored
  // "3"; 58 has neither.
  EXPECT_EQ(RepDefaultRangeText(57), "1:9");
  EXPECT_EQ(RepDefaultRangeText(21), "Balance sheet");
  EXPECT_EQ(RepDefaultRangeText(58), "");
}

} // namespace
