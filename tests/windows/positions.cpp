// Where windows open, what their titles show, and which messages the user gets.
#include "support/windows.h"

#include "classes/frame.h"
#include "messages/Common.h"
#include "registers/ReceiptVc.h"
#include "registers/WRVc.h"
#include "values/AccessKind.h"
#include "windows/frame/access.h"
#include "windows/frame/progress.h"
#include "windows/records/fields.h"
#include "windows/window/positions.h"
#include "windows/window/titles.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

class Positions : public testing::Test {
protected:
  desk::Box placeOf(Window window) { return windows.screen.windows.place(WindowAt(window).shown); }
  // Closes the window and opens another one of its class.
  Window reopen(Window window) {
    const int windowClass = WindowClassOf(window);
    CloseWindowSlot(window);
    return windows.open(windowClass);
  }

  OpenWindows windows;
};

} // namespace

TEST_F(Positions, WindowsOpenWhereTheUserLeftThem) {
  Window window = windows.open(test::receipt);
  const desk::Box first = placeOf(window);
  WindowAt(window).tab = 2;
  WindowAt(window).startKey = 1;
  windows.screen.windows.resize(WindowAt(window).shown, 150, 900); // narrower than the window may be
  window = reopen(window);
  EXPECT_EQ(placeOf(window), first); // the new size was not saved
  WindowAt(window).tab = 2;
  windows.screen.windows.resize(WindowAt(window).shown, 150, 500);
  SaveWindowPositions(window);
  window = reopen(window);
  EXPECT_EQ(placeOf(window), (desk::Box{first.left, first.top, first.left + 400, first.top + 500}));
  EXPECT_EQ(WindowAt(window).tab, 2);
  windows.screen.windows.window(WindowAt(window).shown).place = {3000, 2000, 3500, 2300}; // as saved on a larger screen
  SaveWindowPositions(window);
  window = reopen(window);
  EXPECT_LE(placeOf(window).right, windows.screen.windows.client(desk::frame).right);

  CurrentSession().user = "BO"; // another user
  EXPECT_EQ(placeOf(reopen(window)), first);
}

TEST_F(Positions, AWindowOfAFixedSizeKeepsIt) {
  Record<WRVc> saved;
  saved->WClassName = FindClassName(test::customer);
  saved->rtleft = 200, saved->rttop = 150, saved->rtright = 900, saved->rtbottom = 200; // page and tab are 0
  ASSERT_EQ(InsertRecord(saved), 0);
  const Window window = windows.open(test::customer);
  EXPECT_EQ(placeOf(window), (desk::Box{200, 150, 600, 430}));
  EXPECT_EQ(WindowAt(window).page, 1);
  EXPECT_EQ(WindowAt(window).tab, 1);
}

TEST_F(Positions, AResetTakesThePopUpsAlong) {
  const Window window = windows.open(test::receipt);
  const Window popup = windows.open(test::choices), bar = windows.open(test::bar);
  WindowAt(bar).owner = window;
  const desk::Box first = placeOf(popup);
  for (const Window each : {window, popup, bar}) windows.screen.windows.resize(WindowAt(each).shown, 500, 500);
  SaveWindowPositions(window);
  EXPECT_EQ(CountRecords(WRVc::number), 2); // none for the bar
  ResetWindowPositions(window);
  EXPECT_EQ(CountRecords(WRVc::number), 2);
  EXPECT_EQ(placeOf(popup).width(), 500);
  EXPECT_EQ(placeOf(reopen(popup)), first);
}

TEST_F(Positions, TitlesTellTheStateOfTheRecord) {
  const Window window = windows.open(test::receipt), choices = windows.open(test::choices);
  EXPECT_EQ(windows.title(window), "Receipt: View");
  WindowAt(window).state = RecordState::edit;
  SetWindowTitleFromState(window);
  EXPECT_EQ(windows.title(window), "Receipt: Edit");
  EXPECT_EQ(windows.title(choices), "Choices");
}

TEST_F(Positions, MessagesTellWhatIsWrongAndWhere) {
  messageReceiver = {}; // messages go to the screen
  const auto &errors = windows.screen.dialogs.errors;
  ShowErrorMessage(msg::UnknownCode, "ACME");
  ShowErrorMessage(32000, "here");
  EXPECT_EQ(SetFieldError(0, &ReceiptVc::Comment), -1);
  EXPECT_THAT(errors, ElementsAre("Unknown code ACME", "Internal error 32000 here"));
  EXPECT_EQ(errorPosition.field, offsetof(ReceiptVc, Comment));
  EXPECT_EQ(SetCellError<ReceiptVc>(msg::EnterRow, 3, &ReceiptVc::Row::Spec), -1);
  EXPECT_EQ(errorPosition.field, offsetof(ReceiptVc, Rows));
  EXPECT_EQ(errorPosition.row, 3);
  EXPECT_EQ(errorPosition.column, offsetof(ReceiptVc::Row, Spec));
}

TEST_F(Positions, ALongJobHasALineThatChanges) {
  ShowProgressText("Invoice 1000");
  const Window window = FindWindowOfClass(ProgressClass);
  EXPECT_TRUE(windows.screen.windows.surface(WindowAt(window).shown).shows("Invoice 1000"));
  ShowProgressText("Invoice 1");
  EXPECT_EQ(windows.screen.windows.all.size(), 1u);
  EXPECT_EQ(windows.picture(window).reading(), "Invoice 1"); // also after the window is painted again
  EXPECT_TRUE(windows.screen.windows.busy);
  CloseProgressWindow();
  EXPECT_FALSE(windows.screen.windows.busy || IsWindowOpen(window));
}

TEST(Access, GoesByTheLastRowAboutAThing) {
  const auto may = [](std::vector<AccessVc::Row> rights) {
    CurrentSession().rights = std::move(rights);
    return MayUseSettingsWindow(270);
  };
  constexpr auto settings = AccessKind::settings;
  EXPECT_TRUE(may({}));
  EXPECT_TRUE(may({{AccessKind::window, 270, 0}, {settings, 271, 0}}));
  EXPECT_FALSE(may({{settings, 270, 0}}));
  EXPECT_FALSE(may({{settings, 270, 5}}));
  EXPECT_TRUE(may({{settings, 270, 0}, {settings, 270, 3}}));
  CurrentSession() = {};
}
