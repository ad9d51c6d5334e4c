// The small edition is the same program with another language file. Its user opens everything by icons in one window.
#include "app/program.h"
#include "classes/frame.h"
#include "classes/sales.h"
#include "database/records/database.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "support/journey.h"
#include "support/paths.h"
#include "windows/frame/commands.h"
#include "windows/frame/modules.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/specifications.h"
#include "windows/records/fields.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

#include <set>

using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

// SetUp makes the demo company with the full language loaded and then puts the small edition's
// LOENG.WIN into the folder. The programs that a test starts work with that file, while code
// before the first start still sees the full language, so one test can compare both.
class SmallEdition : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 12, 30);
    makeDemo();
    full = TheLanguage();
    // Without options, copy() fails if the target exists, so TearDown has to remove the file.
    std::filesystem::copy(BuiltFile("small/LOENG.WIN"), screen.folder / "LOENG.WIN");
  }
  void TearDown() override {
    // The file goes before LoadLanguage, so that the next test begins with the full language
    // again.
    CloseAllWindowsAndDb();
    std::filesystem::remove(screen.folder / "LOENG.WIN");
    LoadLanguage();
  }

  desk::WindowId icons() { return WindowAt(FindWindowOfClass(ModuleClass)).shown; }
  void click(const IconItem &icon) { screen.click(icons(), {icon.x, icon.y}); }
  static IconItem iconAt(std::size_t place) { return GetWindowDef(ModuleClass).icons.at(place); }

  std::string textOf(int report) {
    // The file name is the answer to a dialog and must be waiting there before the report starts.
    // The report has to be in the loaded language's list, since the search result is dereferenced
    // directly.
    screen.dialogs.files = {"OUT.TXT"};
    StartReport(
        ProposedSpecification(*std::ranges::find(TheLanguage().reports, report, &JobEntry::number), Medium::textFile));
    return screen.folder.read("OUT.TXT");
  }

  // A copy, since TheLanguage() gives the small edition's lists once a program has run.
  Language full;
};
INSTANTIATE_TEST_SUITE_P(, SmallEdition, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(SmallEdition, ReachesEveryRegisterByItsIcons) {
  // The first five icons choose a module, and the places after them hold the chosen module's
  // registers: place 7 is registers[2].
  constexpr std::size_t modules = 5;
  std::set<int> opened, reports;
  work({
      [&] {
        std::filesystem::remove(screen.folder / "ovrin.log");
        logIn("demo", "demo");
      },
      [&] {
        EXPECT_EQ(top(), "Modules");
        for (std::size_t module = 0; module < modules; module++) {
          click(iconAt(module));
          const auto registers = RegisterMenu();
          EXPECT_TRUE(screen.windows.surface(icons()).shows(registers.back().shortName));
          // Clicks all places, also those where this module has no icon, but another module has one.
          for (std::size_t place = modules; place < GetWindowDef(ModuleClass).icons.size(); place++) {
            click(iconAt(place));
            // The size is checked first, because a place beyond this module's registers has no
            // entry to look up.
            if (place - modules < registers.size() && FindWindowOfClass(registers[place - modules].number))
              opened.insert(registers[place - modules].number);
            // A window left open would count as opened by a later click.
            AskAllWindowsToClose();
          }
          for (const JobEntry &report : TheLanguage().reports)
            if (IsEntryOfModule(report.module)) reports.insert(report.number);
        }
        // The icon window has to stay on top even when the user closes it.
        screen.closeWindow(icons());
        EXPECT_EQ(top(), "Modules");
      },
  });
  for (const NamedEntry &entry : full.registers) EXPECT_TRUE(opened.contains(entry.number)) << entry.name;
  for (const JobEntry &report : full.reports) EXPECT_TRUE(reports.contains(report.number)) << report.name;
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  EXPECT_FALSE(std::filesystem::exists(screen.folder / "ovrin.log"));
}

TEST_P(SmallEdition, KnowsNoMarginsNoStockAndNoDiscountMatrices) {
  const std::pair<int, const char *> leftOut[] = {{9, "Margin"}, {12, "Group"}, {14, "Margin"}};
  // The headings must appear in the full edition first, or their absence below would prove
  // nothing.
  for (const auto &[report, heading] : leftOut) EXPECT_THAT(textOf(report), HasSubstr(heading)) << report;
  auto customer = Find<CustVc>("1001");
  customer->DiscCode = "15";
  StoreRecord(customer);
  work({
      [&] { logIn("demo", "demo"); },
      [&] {
        for (const auto &[report, heading] : leftOut) EXPECT_THAT(textOf(report), Not(HasSubstr(heading))) << report;
        EXPECT_EQ(NewRecord<ItemVc>()->ItemType, 0);

        OpenWindowOfClass(InvoiceClass);
        screen.type("n", true);
        const Window window = FindWindowOfClass(InvoiceClass);
        FocusField(window, FieldNumber(window, &InvoiceVc::CustCode));
        screen.type("1001\t");
        FocusField(window, CellNumber(window, 0, &InvoiceVc::Row::ArtCode));
        screen.type("TENT2\t9999\t");
        InvoiceVc &invoice = Shown<InvoiceVc>(window);
        EXPECT_EQ(RowsOf(invoice)[0].vRebate, m4val(15));
        // Shown gives the window's own record, so this empties the code in what is about to be
        // saved. The view state below shows that the invoice was accepted.
        RowsOf(invoice)[0].VATCode = {};
        screen.press(desk::Key::enter, true);
        EXPECT_EQ(WindowRecordState(window), RecordState::view);
      },
  });
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
}

TEST_P(SmallEdition, IsNobodysClient) {
  CloseAllWindowsAndDb();
  screen.folder.write("MOTCP.INI", "setuptcp\n127.0.0.1\n1200\n\n3\n\n");
  EXPECT_EQ(RunProgram({}), 1);
  EXPECT_THAT(screen.dialogs.errors, IsEmpty()); // it has not tried to connect
}

} // namespace
