// Runs the program from its start to its end, as a user sees it at his desk.
#include "app/program.h"
#include "core/needs.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "definitions/languagefile.h"
#include "definitions/languagewriter.h"
#include "definitions/needs.h"
#include "output/runs.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/UserVc.h"
#include "support/journey.h"
#include "support/paths.h"
#include "windows/frame/commands.h"
#include "windows/frame/modules.h"
#include "windows/records/genericrules.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class WorkDay : public Journey {
protected:
  WorkDay() { makeDemo(); }

  void logIn() { Journey::logIn("demo", "demo"); }
  void close() { screen.closeWindow(desk::frame); }
};
IN_BOTH_WAYS(WorkDay);

class DayAlone : public WorkDay {};
INSTANTIATE_TEST_SUITE_P(, DayAlone, testing::Values(JourneyWay::alone), testing::PrintToStringParamName());

TEST_P(WorkDay, IsDoneWithTheKeyboard) {
  const int result = work({
      [&] { logIn(); },
      [&] {
        EXPECT_EQ(CurrentUserCode(), "DEMO");
        screen.choose("Sales ledger");
        screen.type("3", true); // customers
        screen.type("n", true);
        screen.type("3001\rVinterland AB\r");
        screen.press(desk::Key::enter, true);
        EXPECT_EQ(top(), "Customer: View");
        screen.type("1", true); // invoices
        screen.type("n", true);
        screen.type("2026-02-03\r3001\rVinterland\rtent3\r2\rsocks\r5\r");
        screen.press(desk::Key::enter, true);
        EXPECT_EQ(top(), "Invoice: View");
      },
      [&] { close(); },
  });
  EXPECT_EQ(result, 0);
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  EXPECT_FALSE(screen.windows.frameOpen);

  EXPECT_EQ(Find<CustVc>(Str<20>("3001"))->Name, "Vinterland AB");
  const auto invoice = FindLast(InvoiceVc::By::CustCode, Str<20>("3001"));
  ASSERT_EQ(invoice.rows().size(), 2u);
  EXPECT_EQ(invoice.rows()[0].ArtCode, "TENT3");
  EXPECT_EQ(invoice.rows()[1].Quant, m4val(5));
}

// The program must not ask about a new record in which the user has typed nothing, even if rules have filled in fields.
TEST_P(WorkDay, EndsWithoutQuestionsAboutWhatNobodyTouched) {
  work({[&] { logIn(); },
        [&] {
          screen.dialogs.answers.assign(LastWindow, desk::Answer::no);
          for (int windowClass = 1; windowClass < Language::windowClasses; windowClass++) {
            if (GetWindowDef(windowClass).type != wtRecord || !MayCreateRecords(windowClass)) continue;
            const Window window = OpenWindowOfClass(windowClass, {.another = true});
            NewRecordCommand(window);
            screen.loop.handleWaiting();
            EXPECT_TRUE(CloseWindowAsk(window));
            EXPECT_THAT(std::exchange(screen.dialogs.questions, {}), IsEmpty()) << GetWindowDef(windowClass).name;
          }
        }});
}

TEST_P(WorkDay, NobodyComesInWithoutHisPassword) {
  const int result = work({
      [&] {
        screen.type("2", true); // would open the list of access groups
        screen.type("r", true); // would open the list of reports
        EXPECT_EQ(screen.windows.all.size(), 1u) << "only the login is there";
        screen.type("demo\t\twrong\r");
      },
      [&] {
        EXPECT_EQ(CurrentUserCode(), "");
        EXPECT_EQ(screen.dialogs.errors.size(), 1u);
        screen.clickText(screen.windows.current(), "Cancel");
      },
  });
  EXPECT_EQ(result, 1);
}

TEST_P(WorkDay, CanEndAtTheLogin) {
  EXPECT_EQ(work({[&] { close(); }}), 1);
}

TEST_P(WorkDay, AWrongPeriodIsMendedInItsWindow) {
  work({
      [&] { logIn(); },
      [&] {
        screen.choose("General ledger");
        screen.type("r", true);
        screen.chooseLine(screen.windows.find(screen.windows.current(), desk::ScreenlessControl::list)->id,
                          "General ledger");
        screen.type("2026-03-31:2026-03-01\r1930");
        screen.press(desk::Key::enter, true);
        EXPECT_EQ(screen.dialogs.errors.size(), 1u);
        screen.type("2026-03-01:2026-03-31");
        screen.press(desk::Key::enter, true);
        EXPECT_THAT(screen.windows.window(screen.windows.current()).surface.reading(), testing::HasSubstr("1930"));
        EXPECT_EQ(screen.dialogs.errors.size(), 1u);
      },
  });
}

TEST_P(WorkDay, NothingTypedIsLostAtItsEnd) {
  work({
      [&] { logIn(); },
      [&] {
        screen.type("1", true); // persons
        screen.type("n", true);
        screen.type("BO\rBo Ek\r");
        screen.dialogs.answers = {desk::Answer::cancel};
        close();
        EXPECT_EQ(top(), "Person: New");
        screen.dialogs.answers = {desk::Answer::cancel};
        screen.choose("Server"); // a module that closes all windows; a client has none
        EXPECT_EQ(CurrentModule(), systemModule);
        screen.dialogs.answers = {desk::Answer::yes};
        screen.choose("Exit");
      },
  });
  EXPECT_EQ(screen.dialogs.questions.size(), asClient() ? 2u : 3u);
  EXPECT_EQ(Find<UserVc>(Str<5>("BO"))->UserName, "Bo Ek");
}

TEST_P(DayAlone, EndsInTheMiddleOfAReport) {
  int polls = 0;
  work({
      [&] { logIn(); },
      [&] {
        const ::Run endless[] = {{15, [&](RcVc &) {
                                    screen.loop.post(desk::CloseAsked{desk::frame});
                                    while (!PollUserBreak()) polls++;
                                    EXPECT_TRUE(DatabaseIsOpen());
                                  }}};
        reports.add(endless);
        screen.choose("General ledger");
        screen.type("r", true);
        const auto *list = screen.windows.find(screen.windows.current(), desk::ScreenlessControl::list);
        screen.chooseLine(list->id, "Transaction journal");
        EXPECT_EQ(top(), "Transaction journal");
        screen.press(desk::Key::enter, true);
      },
  });
  EXPECT_LT(polls, 3);
}

TEST_P(DayAlone, CanGoOnInAnotherCompany) {
  CloseAllWindowsAndDb();
  std::filesystem::copy(database, screen.folder / "OTHER.ODB");
  work({
      [&] { logIn(); },
      [&] {
        screen.type("1", true);
        screen.dialogs.files = {"OTHER.ODB"};
        screen.loop.next.push_front([&] { logIn(); });
        screen.choose("Open database...");
        EXPECT_EQ(CurrentUserCode(), "DEMO");
        EXPECT_TRUE(screen.windows.all.empty());
        screen.dialogs.files = {"COMPANY.ODB", std::nullopt}; // the user cancels the login, then the file dialog
        screen.loop.next.push_front([&] { screen.clickText(screen.windows.current(), "Cancel"); });
        screen.choose("Open database...");
      },
  });
}

TEST_P(WorkDay, BeginsWithTheScriptOfTheCompany) {
  screen.folder.write("userspec.oal", R"(BEGIN
    RECORD UserVc user;
    ReportBegin("Who works here") HeaderEnd
    WHILE NextInKey(user, 0) DO LineBegin(15) LineText(0, 0, "Hello " & user.UserCode, 0) LineEnd WEND;
    ReportEnd
  END;)");
  currentRun = {};
  work({
      [&] { logIn(); },
      [&] {
        EXPECT_EQ(top(), "Who works here");
        EXPECT_TRUE(screen.windows.window(screen.windows.current()).surface.shows("Hello DEMO"));
        close();
      },
  });
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
}

TEST_P(DayAlone, NeedsTheLanguageFileThatBelongsToTheProgram) {
  const auto install = [&](void change(Language &)) {
    EXPECT_EQ(LoadDefinitions(BuiltFile("LOENG.WIN")), "");
    Language language = TheLanguage();
    change(language);
    std::string problem;
    screen.folder.write("LOENG.WIN", WriteLanguageFile(language, problem));
  };
  install([](Language &language) { language.records[CustVc::number].size += 4; });
  CloseAllWindowsAndDb();
  EXPECT_EQ(RunProgram(database), 1);
  install([](Language &language) { language.version++; });
  EXPECT_EQ(work({[&] { logIn(); }, [&] { close(); }}), 0);
  EXPECT_THAT(screen.dialogs.errors, ElementsAre(testing::HasSubstr("has other registers"),
                                                 "Interface and program are not of the same version!!!"));
}

TEST_P(DayAlone, AServerNeedsNobody) {
  screen.folder.write("MOTCP.INI", "setuptcp\n\n\n\n2\n\n");
  const int result = work({[&] {
    EXPECT_EQ(CurrentModule(), serverModule);
    EXPECT_EQ(runMode, RunMode::server);
    EXPECT_EQ(top(), "Server");
    close();
  }});
  EXPECT_EQ(result, 0);
}

} // namespace
