// A user opens every window of the demo company, and types, clicks and chooses menu lines there at random. The program
// must not crash or report an internal error, and no record may stay locked. FUZZ_SECONDS=600 makes him go on.
#include "classes/frame.h"
#include "classes/system.h"
#include "database/records/records.h"
#include "registers/UserVc.h"
#include "support/fuzz.h"
#include "support/journey.h"
#include "windows/frame/commands.h"
#include "windows/frame/menuitems.h"
#include "windows/frame/menus.h"
#include "windows/frame/shell.h"
#include "windows/frame/startup.h"
#include "windows/window/layout.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::AnyOf;
using testing::Each;
using testing::HasSubstr;
using testing::Not;

namespace {

class RestlessUser : public Journey {
protected:
  void visit(int windowClass) {
    SCOPED_TRACE(FindClassName(windowClass));
    const Register number = GetWindowDef(windowClass).record;
    Recid id = 0;
    if (GetWindowDef(windowClass).type == wtRecord && CountRecords(number) > 0) {
      const RecordBuffer record(number);
      ReadNthRecord(number, 1 + below(CountRecords(number)), record.get(), &id);
    }
    OpenWindowOfClass(windowClass, {.record = id});
    screen.loop.handleWaiting();
    for (int i = 0; i < 60 && shell.current && !couldLogHimselfOut(); i++) {
      prepareAnswers();
      act();
      ASSERT_LE(editorsIn(shell.current), 1);
    }
    screen.dialogs.answers.assign(LastWindow, desk::Answer::no);
    ASSERT_TRUE(CloseAllWindowsAsk(false));
    EXPECT_THAT(std::exchange(screen.dialogs.errors, {}), Each(Not(HasSubstr("Internal error"))));
    if (const RecordBuffer record(number); id > 0 && ReadRecordById(number, id, record.get())) {
      EXPECT_TRUE(LockAndReadRecord(number, id, record.get()));
      UnlockRecord(number, id);
    }
    screen.printers.jobs.clear();
  }

  Fuzz fuzz;

private:
  int below(std::size_t limit) { return static_cast<int>(fuzz.below(limit)); }
  template <class T> T oneOf(std::initializer_list<T> all) { return all.begin()[below(all.size())]; }

  // Returns whether a window is open in which he could end his own session, or delete his own user record.
  static bool couldLogHimselfOut() {
    const Window person = FindWindowOfClass(UserClass);
    return FindWindowOfClass(SessionPickClass) || (person && Shown<UserVc>(person).UserCode == "DEMO");
  }

  void prepareAnswers() {
    screen.dialogs.answers.assign(LastWindow, oneOf({desk::Answer::yes, desk::Answer::no, desk::Answer::cancel}));
    screen.dialogs.files.assign(LastWindow, std::nullopt);
    screen.dialogs.setups.assign(LastWindow, std::nullopt);
  }

  void act() {
    using enum desk::Key;
    const desk::WindowId shown = WindowAt(shell.current).shown;
    const Rect area = ClientRect(shell.current);
    const desk::Point somewhere{below(area.right), below(area.bottom)};
    switch (below(16)) {
    case 0:
    case 1:
    case 2:
    case 3:
      return screen.type(
          oneOf<std::string_view>({"1\r", "1001\r", "1930\r", "tent3\r", "EUR\r", "-2,5\r", "0\r", "10%\r",
                                   "2026-03-31\r", "1001:2002", "a,b", "99999999999999999999999\r"}));
    case 4:
    case 5: return screen.press(oneOf({enter, tab, tab, up, down, down, left, right}), below(5) == 0);
    case 6: return screen.press(oneOf({pageUp, pageDown, home, end, del}));
    case 7: return screen.press(enter, false, true);
    case 8: return screen.backspace();
    case 9:
    case 10: return screen.click(shown, somewhere, below(5) == 0);
    case 11: return screen.doubleClick(shown, somewhere);
    case 12:
      if (const auto *bar = screen.windows.find(shown, desk::ScreenlessControl::scrollBar))
        screen.scroll(bar->id, static_cast<desk::ScrollStep>(below(7)), below(40));
      return;
    case 13:
      if (WindowDefinition(shell.current).resizable) screen.windows.resize(shown, 1 + below(900), 1 + below(600));
      return below(4) == 0 ? screen.closeWindow(shown) : screen.loop.handleWaiting();
    default: return chooseSomething();
    }
  }

  // Chooses a random menu line, but none that leaves the window or ends the program.
  void chooseSomething() {
    std::vector<int> offered;
    for (const desk::ScreenlessMenu &menu : screen.menus.all)
      for (const desk::MenuLine &line : menu.lines) {
        const int number = line.command / 100 + 1;
        const bool stays = number == Menu::edit || number == Menu::record || number == Menu::ofClass ||
                           line.command == CommandOf(Menu::file, FileItem::print);
        if (stays && menu.inBar && menu.enabled && !menu.disabled.contains(line.command))
          offered.push_back(line.command);
      }
    if (!offered.empty()) screen.command(offered[below(offered.size())]);
  }

  int editorsIn(Window window) {
    return static_cast<int>(std::ranges::count_if(screen.windows.controls, [&](const auto &entry) {
      return entry.second.window == WindowAt(window).shown && entry.second.kind == desk::ScreenlessControl::editor;
    }));
  }
};
IN_BOTH_WAYS(RestlessUser);

TEST_P(RestlessUser, BringsNoWindowDown) {
  makeDemo();
  const auto visitAll = [&] {
    constexpr int notForHim[] = {ToolBarClass, LoginClass, ModuleClass, ServStatClass, SessionPickClass};
    do {
      for (int windowClass = 1; windowClass < Language::windowClasses; windowClass++)
        if (WindowClassDefined(windowClass) && !std::ranges::count(notForHim, windowClass)) visit(windowClass);
    } while (fuzz.goesOn() && !HasFailure());
    EXPECT_FALSE(IsQuitting()) << "a client has lost its server";
  };
  EXPECT_EQ(work({[&] { logIn("demo", "demo"); }, visitAll}), 0);
  EXPECT_THAT(screen.folder.read("ovrin.log"), Not(AnyOf(HasSubstr("when in client"), HasSubstr("cannot be sent"))));
  EXPECT_THAT(screen.folder.read("ovrin.log"), Not(HasSubstr("A rule expects another record")));
  if (HasFailure()) std::cout << screen.folder.read("server/ovrin.log");
}

} // namespace
