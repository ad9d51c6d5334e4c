// A report in its window, and what may be done while it is written.
#include "support/windows.h"

#include "classes/frame.h"
#include "classes/orders.h"
#include "output/report.h"
#include "registers/CustVc.h"
#include "registers/OrderVc.h"
#include "registers/ReceiptVc.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/reports.h"
#include "windows/records/fields.h"
#include "windows/window/windowrecord.h"

#include <gtest/gtest.h>

namespace {

class ReportWindows : public testing::Test {
protected:
  ReportWindows() { AddWindowContents(ReportContents); }

  Window run(std::function<void(RcVc &)> body) {
    constexpr int number = 160;
    const ::Run runs[] = {{number, std::move(body)}};
    reports.add(runs);
    StartReport({.Media = Medium::window, .rn = number});
    windows.settle();
    return FindWindowOfClass(ReportClass);
  }

  OpenWindows windows;
  TestDesktop &screen = windows.screen;
};

} // namespace

TEST_F(ReportWindows, AreScrolledSearchedAndLeadToTheirRecords) {
  Record<OrderVc> order(OrderVc{.SerNr = 77});
  StoreRecord(order);
  OpenWindowOfClass(OrderClass); // it shows another record
  const Window window = run([&](RcVc &) {
    Report report("Orders");
    for (int i = 1; i <= 300; i++) report.line().at(0, "Line " + std::to_string(i), {Link::order, order.id});
  });
  ASSERT_TRUE(windows.shows(window, "Line 1"));
  screen.press(desk::Key::end);
  EXPECT_TRUE(windows.shows(window, "Line 300"));
  screen.windows.resize(WindowAt(window).shown, 700, 300);
  screen.press(desk::Key::home);
  screen.press(desk::Key::pageDown);
  EXPECT_FALSE(windows.shows(window, "Line 1"));

  screen.type("e 150\r");
  const auto found = windows.picture(window).find("Line 150");
  ASSERT_TRUE(found);
  screen.doubleClick(WindowAt(window).shown, {found->x + 5, found->y + 6});
  EXPECT_EQ(Shown<OrderVc>(shell.current).SerNr, 77);
}

TEST_F(ReportWindows, ANumberOrCodeOpensWhatItNames) {
  Record<OrderVc> order(OrderVc{.SerNr = 77});
  StoreRecord(order);
  Record<CustVc> customer(CustVc{.Code = "ACME"});
  StoreRecord(customer);
  const Window window = run([&](RcVc &) {
    Report report("Orders");
    report.line().at(0, order->SerNr, LinkTo<OrderVc>).at(100, "acme", LinkTo<CustVc>).at(200, "none", LinkTo<CustVc>);
  });
  const auto open = [&](const char *text) {
    const auto found = windows.picture(window).find(text);
    screen.doubleClick(WindowAt(window).shown, {found->x + 5, found->y + 6});
    return shell.current;
  };
  EXPECT_EQ(Shown<OrderVc>(open("77")).SerNr, 77);
  BringWindowForward(window);
  EXPECT_EQ(Shown<CustVc>(open("acme")).Code, "ACME");
  BringWindowForward(window);
  EXPECT_EQ(open("none"), window);
}

TEST_F(ReportWindows, KeepTheirSpecificationWhateverIsDoneMeanwhile) {
  const Window receipt = OpenWindowOfClass(test::receipt);
  NewRecordCommand(receipt);
  FocusField(receipt, CellNumber(receipt, 0, &ReceiptVc::Row::RecVal));
  screen.type("6*7");
  run([&](RcVc &spec) {
    spec.sStartDate = {1, 1, 1999};
    CommitFieldEdit(receipt);
    PrintCommand(receipt);
    EXPECT_EQ(currentRun.sStartDate, (tLongDate{1, 1, 1999}));
    EXPECT_EQ(currentRun.Media, Medium::window);
  });
  EXPECT_EQ(RowsOf(Shown<ReceiptVc>(receipt))[0].RecVal, m4val(42));
  EXPECT_EQ(screen.machine.beeps, 1);
}
