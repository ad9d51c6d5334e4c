// The reports of the demo company, started from their windows.
#include "app/wiring.h"
#include "classes/ledger.h"
#include "classes/sales.h"
#include "exchange/import/import.h"
#include "registers/QTVc.h"
#include "support/windows.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/window/events.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

class DemoReports : public testing::Test {
protected:
  DemoReports() {
    screen.machine.setClock(2026, 12, 31);
    JoinTables();
    for (const char *file : {"company/DEFAULT.TXT", "company/DEMO.TXT"}) {
      currentRun = {};
      ImportTextFile(SourceFile(file));
    }
  }
  ~DemoReports() { EXPECT_THAT(shownMessages, IsEmpty()); }

  // Opens the window for the settings of a report, as when the user chooses the report from the list.
  static Window specify(int report) {
    const auto entry = std::ranges::find(TheLanguage().reports, report, &JobEntry::number);
    const Window window = OpenWindowOfClass(entry->specification);
    CommitFieldEdit(window);
    Shown<RcVc>(window).rn = entry->number;
    Shown<RcVc>(window).Media = Medium::window;
    TellInitSpecification(window);
    return window;
  }
  std::string fileOf(int report) {
    screen.dialogs.files = {"OUT.TXT"};
    RunToFileCommand(specify(report));
    return screen.folder.read("OUT.TXT");
  }
  // Returns the amount behind `start`, on the last line that begins with `start`.
  static m4val amountAfter(const std::string &start, const std::string &file) {
    const std::size_t line = file.rfind("\n" + start);
    if (line == file.npos) return m4val::blank();
    return TextToM4Val(file.substr(line + 1 + start.size(), 20));
  }

  std::string onTop() {
    windows.settle();
    return screen.windows.surface(screen.windows.current()).reading();
  }
  void follow(std::string_view text) {
    windows.settle();
    const auto top = screen.windows.current();
    const auto place = screen.windows.surface(top).find(text);
    ASSERT_TRUE(place) << text;
    screen.doubleClick(top, {place->x + 6, place->y + 6});
  }

  OpenWindows windows;
  TestDesktop &screen = windows.screen;
};

TEST_F(DemoReports, GoToWindowsAndToPaper) {
  for (const int report : {1, 5, 6, 13, 15, 16, 20, 24, 57, 61, 65, 82, 83}) {
    const Window specification = specify(report);
    PrintCommand(specification);
    const std::string title = screen.printers.jobs.back()->title;
    EXPECT_THAT(screen.printers.jobs.back()->pages.back()->reading(), HasSubstr("(last page)")) << report;
    windows.settle();
    screen.clickText(screen.windows.current(), "Run");
    EXPECT_THAT(onTop(), testing::AllOf(HasSubstr(title), HasSubstr("Find"))) << report;
  }
  EXPECT_EQ(screen.printers.jobs.size(), 13u);
}

TEST_F(DemoReports, AgreeWithEachOther) {
  const m4val debits = amountAfter("\t\tTotal\t", fileOf(6));
  EXPECT_GT(debits, 1'000'000);
  EXPECT_EQ(amountAfter("Total\t\t\t", fileOf(15)), debits);
  EXPECT_EQ(amountAfter("Total\t\t0,00\t0,00\t", fileOf(61)), debits);

  const std::string balances = fileOf(20);
  EXPECT_EQ(amountAfter("\t\t\t\tTotal\t", fileOf(5)), amountAfter("1510\tAccounts receivable\t0,00\t", balances));
  EXPECT_THAT(balances, HasSubstr("\nTotal\t\t0,00\t0,00\t0,00\t"));
}

TEST_F(DemoReports, LeadFromAStatementToTheAccountAndFromACustomerToWhoSawHim) {
  RunToScreenCommand(specify(22));
  follow("3001");
  EXPECT_THAT(onTop(), HasSubstr("Account 3001  Sales in Sweden"));
  RunToScreenCommand(specify(115));
  follow("SALES");
  EXPECT_THAT(onTop(), testing::AllOf(HasSubstr("Activities by person"), HasSubstr("Person SALES")));
  const Window status = specify(66);
  RcVc &spec = Shown<RcVc>(status);
  spec.rn = 170, spec.SelText1 = Find<QTVc>(1001)->CustCode, spec.Opt14 = spec.Opt15 = spec.Opt16 = 1;
  RunToScreenCommand(status);
  follow("SALES");
  EXPECT_THAT(onTop(), testing::AllOf(HasSubstr("Activities by person"), Not(HasSubstr("Nothing was found"))));
  RunToScreenCommand(specify(5));
  follow("1212");
  EXPECT_TRUE(FindWindowOfClass(InvoiceClass));
}

TEST_F(DemoReports, LeadFromABalanceToItsVoucher) {
  RunToScreenCommand(specify(20));
  follow("1240");
  EXPECT_THAT(onTop(), HasSubstr("Account 1240  Vehicles"));
  follow("2026.3");
  const Window transaction = FindWindowOfClass(TransactionClass);
  ASSERT_TRUE(transaction);
  PrintCommand(transaction);
  ASSERT_EQ(screen.printers.jobs.size(), 1u);
  EXPECT_NE(screen.printers.jobs[0]->title, "") << "nobody finds it among those that wait";
  EXPECT_THAT(screen.printers.jobs[0]->pages.at(0)->reading(),
              testing::AllOf(HasSubstr("2026.3"), HasSubstr("Delivery van"), HasSubstr("297 500,00")));
}

} // namespace
