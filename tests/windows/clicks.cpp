// Mouse clicks and shortcut letters, in a window that has a control of every kind.
#include "support/windows.h"

#include "classes/contracts.h"
#include "core/drawing.h"
#include "registers/ContractVc.h"
#include "registers/ReceiptVc.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"
#include "windows/records/records.h"
#include "windows/window/events.h"
#include "windows/window/layout.h"
#include "windows/window/windowrecord.h"

#include <gmock/gmock.h>

using desk::Mouse;
using testing::ElementsAre;
using Row = ReceiptVc::Row;

namespace {

// Outside the fixture, because the rule below is a lambda without captures and cannot reach a
// member. The constructor empties it for each test.
std::vector<std::string> used; // the controls for which the window rules were called

// Each test starts with a stored, empty receipt that is only being viewed, so the first change
// also has to lock the record and start editing.
class Clicks : public testing::Test {
protected:
  Clicks() {
    static const WindowRules rules[] = {WindowRulesFor<ReceiptVc>{
        .windowClass = test::everything,
        .buttonPressed =
            [](Window window, ReceiptVc &receipt, FieldRef control, bool changed) {
              // Notes the caption, then " again" if the click changed nothing, then the comment in
              // the record. "Bank again with Than" thus also shows that text still being typed had
              // reached the record before the rule ran.
              used.push_back(WindowDefinition(window).controls[control.number].caption + (changed ? "" : " again") +
                             (receipt.Comment.empty() ? "" : " with " + receipt.Comment.str()));
            },
    }};
    // Needed for each test, as the destructor of OpenWindows forgets the rules.
    AddWindowRules(rules);
    used.clear();
    Record<ReceiptVc> stored;
    // The window is opened by the record's id, so the record has to be stored first.
    StoreRecord(stored);
    window = OpenWindowOfClass(test::everything, {.record = stored.id});
    windows.settle();
  }

  ReceiptVc &receipt() { return Shown<ReceiptVc>(window); }
  void click(std::string_view text, Window on = 0) { screen.clickText(WindowAt(on ? on : window).shown, text); }
  // Posts a single step of a click, so that a test can press in one place and release in another.
  void mouse(Mouse::Kind kind, desk::Point at) {
    screen.loop.post(Mouse{WindowAt(window).shown, kind, at});
    windows.settle();
  }
  void letter(char key) {
    screen.loop.post(desk::KeyDown{0, desk::Key::character, key, true, true});
    windows.settle();
  }

  // Must stay above `screen`, which is initialised from it.
  OpenWindows windows;
  TestDesktop &screen = windows.screen;
  Window window = 0;
};

} // namespace

TEST_F(Clicks, EveryKindOfItemIsShownAndDoesItsWork) {
  for (const char *text : {"Comment", "Approved", "Kind", "Cash", "Bank", "Work out", "Rows", "More", "Store", "Text"})
    EXPECT_TRUE(windows.shows(window, text)) << text;
  EXPECT_FALSE(windows.shows(window, "A remark")) << "on the other page";

  // The word is left unfinished on purpose: the clicks that follow must neither end the editing
  // nor lose the text.
  screen.type("Than");
  click("Approved");
  click("Bank");
  // Bank is already chosen, so the rule is called with `changed` false.
  click("Bank");
  click("Work out");
  screen.type("ks");
  EXPECT_THAT(used, ElementsAre("Approved with Than", "Bank with Than", "Bank again with Than", "Work out with Than"));
  EXPECT_EQ(windows.editorText(window), "Thanks") << "the user types on where he was";
  EXPECT_EQ(receipt().OKFlag, 1);

  const Rect rows = MatrixRect(window);
  // A point 8 below the top of the second row, in its Text column. The click must put the focus in
  // row 1, as rows count from 0.
  screen.click(WindowAt(window).shown, {rows.left + 60, rows.top + matrixRowHeight + 8});
  EXPECT_EQ(WindowFocusField(window), CellNumber(window, 1, &Row::Spec));
  click("B"); // the tab with the other columns
  EXPECT_TRUE(windows.shows(window, "Paid"));
  // Left of the first column, a click marks the row instead of editing a cell.
  screen.click(WindowAt(window).shown, {rows.left + 5, rows.top + 8});
  EXPECT_EQ(MarkedMatrixRow(window), 0);

  // The page with the rows gives way to this one, and the focus moves to its first field.
  click("More");
  EXPECT_TRUE(windows.shows(window, "A remark"));
  EXPECT_FALSE(windows.shows(window, "Paid"));
  EXPECT_EQ(WindowFocusField(window), FieldNumber(window, &ReceiptVc::TransDate));
  // The icon stores the record, which brings the window back from editing to viewing.
  screen.click(WindowAt(window).shown, IconCentre(window, WindowDefinition(window).icons[0]));
  EXPECT_EQ(windows.title(window), "Everything: View");
  EXPECT_EQ(Loaded<ReceiptVc>(window).Comment, "Thanks");
}

// Radio buttons stand side by side. A click on the circle of one must not count for the text of the one before it.
TEST_F(Clicks, ACircleIsOfItsOwnText) {
  const Window contract = OpenWindowOfClass(ContractClass);
  NewRecordCommand(contract);
  windows.settle();
  click("Periods", contract);
  // "After" comes first and sets InvAfter to 1, so the 0 expected for "Before" cannot be a value
  // left from the start.
  for (const char *choice : {"After the period", "Before the period"}) {
    const desk::Point text = *windows.picture(contract).find(choice);
    // The circle lies left of its text, so 12 to the left hits the circle, close to the text of
    // the button before it.
    screen.click(WindowAt(contract).shown, {text.x - 12, text.y});
    EXPECT_EQ(Shown<ContractVc>(contract).InvAfter, choice[0] == 'A');
  }
}

TEST_F(Clicks, AnItemActsOnlyWhereItIsReleasedAndTheRecordIsFree) {
  const desk::Point box = *windows.picture(window).find("Approved"), outside{2, 2};
  mouse(Mouse::press, box);
  mouse(Mouse::move, outside);
  mouse(Mouse::release, outside);
  // Released outside the box, the click has not even started to edit the record.
  EXPECT_EQ(WindowRecordState(window), RecordState::view);

  Record<ReceiptVc> elsewhere;
  // Holds the lock as another user would. The click cannot get the record, so the flag stays 0 and
  // the rule is not called; that is why `used` has one entry at the end.
  ASSERT_TRUE(LockAndReadRecord(ReceiptVc::number, WindowRecordId(window), elsewhere.buffer()));
  click("Approved");
  EXPECT_EQ(receipt().OKFlag, 0);
  UnlockRecord(ReceiptVc::number, WindowRecordId(window));
  // The shortcut of "Approved", which works now that the lock is free.
  letter('A');
  EXPECT_EQ(receipt().OKFlag, 1);
  EXPECT_EQ(WindowRecordState(window), RecordState::edit);
  EXPECT_THAT(used, ElementsAre("Approved"));
}

TEST_F(Clicks, TypingGoesOnAfterScrollingAndResizing) {
  // The text is typed in three parts, "Ren", "t in " and "May", with a scroll and a resize between
  // them. The cell must keep the editor through both.
  FocusField(window, CellNumber(window, 2, &Row::Spec));
  screen.type("Ren");
  const auto bar = ControlAt(window, WindowDefinition(window).matrices[0].scrollBar).control;
  screen.scroll(bar, desk::ScrollStep::lineDown);
  screen.type("t in ");
  screen.windows.resize(WindowAt(window).shown, 600, 400);
  windows.settle();
  screen.type("May\t");
  EXPECT_EQ(RowsOf(receipt())[2].Spec, "Rent in May");
  // No key may have gone to the first field of the window instead.
  EXPECT_EQ(receipt().Comment, "");
}

TEST_F(Clicks, ANoteLeavesItsRecordAlone) {
  OpenAttachedWindow(window);
  windows.settle();
  screen.type("Call them");
  screen.press(desk::Key::enter, true);
  // Enter has closed the note and made the receipt current again. The title shows that the receipt
  // itself is still only being viewed.
  EXPECT_EQ(shell.current, window);
  EXPECT_EQ(windows.title(window), "Everything: View");
  // Opening the note again shows that its text was stored.
  OpenAttachedWindow(window);
  EXPECT_EQ(windows.editorText(shell.current), "Call them");
}
