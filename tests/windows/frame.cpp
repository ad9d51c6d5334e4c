// The frame: what its menus and bars offer, and the lists from which users start their work.
#include "support/windows.h"

#include "blocks/RepDefsBlock.h"
#include "classes/frame.h"
#include "classes/ledger.h"
#include "classes/sales.h"
#include "core/needs.h"
#include "core/userbreak.h"
#include "definitions/needs.h"
#include "output/jobqueue.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/RcVc.h"
#include "registers/RsVc.h"
#include "values/AccessKind.h"
#include "values/Medium.h"
#include "windows/frame/bars.h"
#include "windows/frame/commands.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/modules.h"
#include "windows/frame/shell.h"
#include "windows/frame/startup.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/navigators.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

namespace {

constexpr int sales = 4, ledger = 3;

class FrameTest : public testing::Test {
protected:
  FrameTest() {
    OpenFrame("");
    AddWindowRules(NavigatorWindowRules());
    SelectModule(sales);
    screen.loop.handleWaiting();
  }

  Window open(int windowClass) {
    const Window window = OpenWindowOfClass(windowClass);
    windows.settle();
    return window;
  }
  bool offers(std::string_view line) { return screen.menus.commandOf(line) != 0; }
  std::vector<std::string> listOf(Window window) { return screen.windows.control(WindowAt(window).listBox).lines; }
  void choose(Window window, std::string_view line) {
    windows.settle();
    screen.chooseLine(WindowAt(window).listBox, line);
  }
  Window openNewCustomer(std::string_view code) {
    auto customer = NewRecord<CustVc>();
    customer->Code = code;
    EXPECT_EQ(InsertRecord(customer), 0);
    const Window window = OpenWindowOfClass(CustomerClass, {.record = customer.id});
    windows.settle();
    return window;
  }

  OpenWindows windows;
  TestDesktop &screen = windows.screen;
};

} // namespace

TEST_F(FrameTest, MenusOfferWhatIsPossible) {
  const auto offered = [&] {
    std::string all;
    for (const char *line : {"OK", "Revert", "New", "Duplicate", "Delete record", "Next", "Copy", "Cut", "Delete",
                             "Select row", "Print..."})
      if (offers(line)) all += std::string(all.empty() ? "" : " ") + line;
    return all;
  };
  EXPECT_EQ(offered(), "");
  open(CustomerListClass);
  EXPECT_EQ(offered(), "OK New Next Copy");
  const Window customer = openNewCustomer("1001");
  EXPECT_EQ(offered(), "New Duplicate Delete record Next Copy") << "codes stay as they are";
  screen.type("\tx");
  EXPECT_EQ(offered(), "OK Revert New Duplicate Delete record Next Copy Cut Delete");
  desktop->windows.setState(WindowOnDesktop(customer), desk::WindowState::minimised);
  windows.settle();
  EXPECT_EQ(offered(), "") << "a minimised window has no commands";
}

TEST_F(FrameTest, TheModuleDecidesWhatIsOffered) {
  EXPECT_TRUE(offers("Customers"));
  EXPECT_TRUE(screen.windows.surface(desk::lowerBar).shows("Customers"));
  const Window reports = open(ReportNavClass);
  EXPECT_THAT(listOf(reports), Contains("Customer list"));
  screen.choose("General ledger");
  EXPECT_FALSE(offers("Customers"));
  EXPECT_TRUE(offers("Accounts"));
  EXPECT_THAT(listOf(reports), Not(Contains("Customer list")));
  EXPECT_TRUE(screen.windows.surface(desk::upperBar).shows("General ledger"));
  EXPECT_FALSE(screen.windows.surface(desk::lowerBar).shows("Customers"));
  screen.type("3", true); // the shortcut that the menu shows
  EXPECT_EQ(WindowClassOf(shell.current), AccountListClass);
}

TEST_F(FrameTest, RightsDecideToo) {
  CurrentSession().rights = {{.Kind = AccessKind::window, .Id = CustomerListClass},
                             {.Kind = AccessKind::reportOrExport, .Id = 3}}; // customer list
  SelectModule(ledger);
  SelectModule(sales);
  EXPECT_FALSE(offers("Customers"));
  EXPECT_TRUE(offers("Invoices"));
  EXPECT_THAT(listOf(open(ReportNavClass)), Not(Contains("Customer list")));
}

TEST_F(FrameTest, ReportsAreSpecifiedAndWaitInTheJobList) {
  const ::Run customerList[] = {{3, [](RcVc &) {}}};
  ::reports.add(customerList);
  const Window jobs = open(JobListClass);
  const Window reports = open(ReportNavClass);
  Shown<RsVc>(reports).Media = Medium::queue;
  choose(reports, "Customer list");
  const Window specification = shell.current;
  EXPECT_EQ(Shown<RcVc>(specification).rn, 3);
  EXPECT_EQ(Shown<RcVc>(specification).Media, Medium::queue);
  screen.press(desk::Key::enter, true);
  EXPECT_FALSE(IsWindowOpen(specification));
  EXPECT_THAT(listOf(jobs), ElementsAre("Customer list"));
  BringWindowForward(jobs);
  choose(jobs, "Customer list");
  EXPECT_EQ(Shown<RcVc>(shell.current).OKmode, 1) << "it can only be looked at";
  CloseWindowSlot(shell.current);
  BringWindowForward(jobs);
  windows.settle();
  screen.choose("Delete");
  EXPECT_THAT(listOf(jobs), ElementsAre());
}

TEST_F(FrameTest, AReportForPaperAloneGoesToThePrinter) {
  const ::Run transactions[] = {{.number = 25, .body = [](RcVc &) {}, .onlyPrints = true}};
  ::reports.add(transactions);
  SelectModule(ledger);
  choose(open(ReportNavClass), "Ledger transactions");
  const RcVc &spec = Shown<RcVc>(shell.current);
  EXPECT_EQ(spec.Media, Medium::printer) << "the list proposes a window";
  EXPECT_EQ(spec.AskPrinter, 1);
  screen.clickText(WindowAt(shell.current).shown, "Choose printer");
  EXPECT_EQ(spec.AskPrinter, 0);
}

TEST_F(FrameTest, FavouritesAreReportsOfEveryModule) {
  SelectModule(systemModule);
  const Window reports = open(ReportNavClass);
  screen.choose("New");
  screen.type("3\rMy customers\r1000:1999");
  screen.press(desk::Key::enter, true);
  EXPECT_THAT(listOf(reports), ElementsAre("My customers"));
  EXPECT_EQ(SettingsRows<RepDefsBlock>()[0].RangeText, "1000:1999");

  CurrentSession().rights = {{.Kind = AccessKind::reportOrExport, .Id = 3}};
  FillNavigator(reports);
  EXPECT_THAT(listOf(reports), ElementsAre());
  CurrentSession().rights = {};
  FillNavigator(reports);
  screen.choose("Delete");
  EXPECT_TRUE(SettingsRows<RepDefsBlock>().empty());
}

TEST_F(FrameTest, AddressesAreCopiedForOtherPrograms) {
  auto customer = NewRecord<CustVc>();
  customer->Code = "1001", customer->Name = "Acme", customer->Addr1 = "1 Road", customer->Addr3 = "Town";
  EXPECT_EQ(InsertRecord(customer), 0);
  open(CustomerListClass);
  screen.type("c", true);
  EXPECT_EQ(screen.dialogs.clip, "Acme\r1 Road\r\rTown\r \r");
}

TEST_F(FrameTest, AnIconActsWhereItIsReleased) {
  CloseWindowSlot(openNewCustomer("1002"));
  const Window window = openNewCustomer("1001");
  const desk::Point next{25, 12}, outside{200, 12};
  const auto mouse = [&](desk::Mouse::Kind kind, desk::Point at) {
    screen.loop.post(desk::Mouse{desk::upperBar, kind, at});
    windows.settle();
  };
  mouse(desk::Mouse::press, next);
  mouse(desk::Mouse::move, outside);
  mouse(desk::Mouse::release, outside);
  EXPECT_EQ(Shown<CustVc>(window).Code, "1001");
  screen.click(desk::upperBar, next);
  EXPECT_EQ(Shown<CustVc>(window).Code, "1002");
}

TEST_F(FrameTest, OnlyTheCurrentWindowHasItsMenuInTheBar) {
  const Window first = OpenWindowOfClass(test::receipt, {.another = true});
  const Window jobs = open(JobListClass);
  const Window second = OpenWindowOfClass(test::receipt, {.another = true});
  windows.settle();
  EXPECT_TRUE(offers("Spread"));
  screen.closeWindow(WindowAt(second).shown);
  EXPECT_EQ(shell.current, jobs);
  EXPECT_FALSE(offers("Spread"));
  EXPECT_TRUE(offers("Run all jobs"));
  EXPECT_TRUE(IsWindowOpen(first));
}

// Some work, such as printing the records of a list, is not a job of its own but checks for Esc, and that lets other
// events in. An event that closes the database has to wait until the work is done.
TEST_F(FrameTest, TheDatabaseStaysOpenUnderWorkThatIsUnderWay) {
  static const WindowRules rules[] = {
      WindowRulesFor<WithoutRecord>{.windowClass = test::receipt, .menuItem = [](Window, WithoutRecord &, int) {
                                      desktop->loop.post(desk::Command{CommandOf(Menu::file, FileItem::open)});
                                      desktop->loop.post(desk::CloseAsked{desk::frame});
                                      EXPECT_TRUE(PollUserBreak());
                                      EXPECT_TRUE(DatabaseIsOpen());
                                    }}};
  AddWindowRules(rules);
  open(test::receipt);
  userBreak = false;
  screen.choose("Spread");
  EXPECT_EQ(screen.machine.beeps, 1);
  EXPECT_FALSE(DatabaseIsOpen());
  EXPECT_TRUE(IsQuitting());
  userBreak = false;
}

TEST_F(FrameTest, ALongJobTellsHowFarItIs) {
  const ::Run jobs[] = {{27, [&](RcVc &) {
                           for (int record = 1; record <= 10; record++) {
                             EXPECT_EQ(FindWindowOfClass(ProgressClass) != 0, record > 6) << record;
                             screen.machine.sleep(500);
                             PollUserBreak();
                           }
                           EXPECT_TRUE(windows.shows(FindWindowOfClass(ProgressClass), "Records looked at so far: 10"));
                         }}};
  maintenances.add(jobs);
  StartMaintenance({.rn = 27});
  EXPECT_EQ(FindWindowOfClass(ProgressClass), 0);
}
