// Lists of records: finding, selecting and opening them, and taking a code from them into a field.
#include "support/windows.h"

#include "classes/sales.h"
#include "registers/ContactVc.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/lists/lists.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/layout.h"
#include "windows/window/windowrecord.h"

#include <gtest/gtest.h>

namespace {

class Lists : public testing::Test {
protected:
  // Stores customers whose names are in the opposite order of their codes.
  void storeCustomers(int count) {
    const DbUpdate together;
    for (int i = 1; i <= count; i++) {
      Record<CustVc> customer;
      customer->Code = std::to_string(100000 + i), customer->Name = "N" + std::to_string(900000 - i);
      StoreRecord(customer);
    }
  }
  Window open(int windowClass) {
    const Window window = OpenWindowOfClass(windowClass);
    windows.settle();
    return window;
  }
  static std::string selected(Window list) {
    std::string codes;
    for (const Recid id : CopyBrowseSelection(list)) {
      Record<CustVc> customer;
      codes += (codes.empty() ? "" : " ") +
               (ReadRecordById(CustVc::number, id, customer.buffer()) ? customer->Code.str() : "gone");
    }
    return codes;
  }
  static std::string top(Window list) { return WindowAt(list).rows.at(0).texts.at(0); }

  OpenWindows windows;
  TestDesktop &screen = windows.screen;
};

} // namespace

TEST_F(Lists, AreSearchedByWhatTheyAreSortedBy) {
  storeCustomers(50);
  const Window list = open(test::customers);
  EXPECT_EQ(selected(list), "100001");
  screen.type("10002");
  EXPECT_EQ(windows.title(list), "Customers: Search");
  screen.type("\r");
  EXPECT_EQ(selected(list), "100020");
  EXPECT_EQ(top(list), "100020");

  screen.clickText(screen.windows.current(), "Name");
  EXPECT_EQ(top(list), "100050");
  screen.clickText(screen.windows.current(), "Name"); // now in the opposite order
  screen.type("N899990\r");
  EXPECT_EQ(selected(list), "100010");
  screen.type("\r");
  EXPECT_EQ(Shown<CustVc>(shell.current).Code, "100010");
  screen.press(desk::Key::pageDown);
  EXPECT_EQ(Shown<CustVc>(shell.current).Code, "100009") << "the next one by name";

  BringWindowForward(list);
  screen.type("never mind");
  screen.press(desk::Key::down);
  EXPECT_EQ(selected(list), top(list)) << "an arrow leads back into the list";
}

// If no record begins with the typed text, none is selected. Otherwise Enter would take the wrong customer.
TEST_F(Lists, ASearchMarksOnlyWhatBeginsLikeIt) {
  storeCustomers(50);
  const Window list = open(test::customers);
  const struct {
    const char *typed, *selected, *top;
  } cases[] = {
      {"10002", "100020", "100020"}, {"100021", "100021", "100021"}, {"10000x", "", "100010"}, {"vild", "", ""}};
  for (const auto &[typed, marked, first] : cases) {
    screen.type(typed);
    screen.type("\r");
    EXPECT_EQ(selected(list), marked) << typed;
    if (*first) {
      EXPECT_EQ(top(list), first) << typed;
    }
    if (!*marked) {
      EXPECT_EQ(UpcasePStr(windows.editorText(list)), UpcasePStr(typed)) << "it can be corrected";
    }
    screen.type("\r"); // opens the selected record
    EXPECT_EQ(shell.current == list, !*marked) << typed;
    BringWindowForward(list);
  }
}

TEST_F(Lists, SeveralRecordsAreSelectedWithShift) {
  storeCustomers(200);
  const Window list = open(test::customers);
  screen.press(desk::Key::down);
  screen.press(desk::Key::down, true);
  EXPECT_EQ(selected(list), "100002 100003");
  EXPECT_FALSE(WindowCommandState(list).duplicate);
  const auto clickRow = [&](int row, bool shift) {
    screen.click(screen.windows.current(), {30, ListRect(list).top + row * listRowHeight + 8}, shift);
  };
  clickRow(5, false);
  clickRow(3, true);
  EXPECT_EQ(selected(list), "100006 100005 100004");
  screen.scroll(ControlAt(list, ListScrollBar(list)).control, desk::ScrollStep::bottom);
  clickRow(0, true);
  EXPECT_EQ(CopyBrowseSelection(list).size(), 101u) << "as many as a request to a server takes";
  screen.press(desk::Key::end);
  EXPECT_EQ(selected(list), "100200");
  screen.press(desk::Key::home);
  EXPECT_EQ(selected(list), "100001");
}

TEST_F(Lists, ShowWhatIsStoredAndDeletedInOtherWindows) {
  storeCustomers(3);
  const Window list = open(test::customers);
  screen.press(desk::Key::down);
  screen.type("n", true);
  screen.type("1\rFirst");
  screen.press(desk::Key::enter, true);
  EXPECT_TRUE(windows.shows(list, "First"));
  EXPECT_EQ(selected(list), "100002");
  BringWindowForward(list);
  screen.press(desk::Key::down);
  EXPECT_EQ(selected(list), "100003") << "the selection has moved down with its record";

  screen.type("\r");
  DeleteWindowRecord(shell.current);
  EXPECT_FALSE(windows.shows(list, "100003"));
  EXPECT_EQ(selected(list), "100002");
}

// A list only reads the rows on the screen, so a long one is as fast as a short one. The test measures processor time.
// Its limit is far above the time that is needed, and far below the time to read all records.
TEST_F(Lists, OfAHundredThousandRecordsScrollWithoutAPause) {
  constexpr int count = 100'000;
  const auto timed = [](const std::function<void()> &work) {
    const std::clock_t begin = std::clock();
    work();
    return std::clock() - begin;
  };
  storeCustomers(count);
  const std::clock_t walk = timed([] {
    for ([[maybe_unused]] const auto &customer : Walk<CustVc>()) {
    }
  });
  Window list = 0;
  const auto quickly = [&](const char *what, const std::function<void()> &work) {
    EXPECT_LT(timed(work), walk / 2) << what;
  };
  quickly("opening", [&] { list = open(test::customers); });
  const int shown = VisibleListRows(list);
  const auto bar = ControlAt(list, ListScrollBar(list)).control;

  quickly("to the end", [&] { screen.press(desk::Key::end); });
  EXPECT_EQ(top(list), std::to_string(200001 - shown));
  EXPECT_TRUE(windows.shows(list, "200000"));
  quickly("a page back", [&] { screen.press(desk::Key::pageUp); });
  EXPECT_EQ(top(list), std::to_string(200002 - 2 * shown)) << "one row of it stays";
  quickly("the thumb", [&] { screen.scroll(bar, desk::ScrollStep::thumb, 70'000); });
  quickly("a row", [&] { screen.scroll(bar, desk::ScrollStep::lineDown); });
  EXPECT_EQ(top(list), "170001");
  EXPECT_EQ(screen.windows.control(bar).position, 70'001);
  quickly("another order", [&] { ToggleListSort(list, 1), windows.settle(); });
  screen.type("N850000");
  quickly("a search", [&] { screen.type("\r"); });
  EXPECT_EQ(selected(list), "150000");
}

TEST_F(Lists, GiveTheirCodeToTheFieldThatAsksForIt) {
  storeCustomers(30);
  const Window contact = open(ContactClass);
  NewRecordCommand(contact);
  FocusField(contact, FieldNumber(contact, &ContactVc::CustCode));
  screen.type("10002");
  screen.press(desk::Key::enter, false, true);
  const Window list = shell.current;
  EXPECT_EQ(selected(list), "100020");
  open(CustomerListClass); // the user opens another list in between
  BringWindowForward(list);
  screen.press(desk::Key::down);
  screen.type("\r");
  EXPECT_FALSE(IsWindowOpen(list));
  EXPECT_EQ(shell.current, contact);
  screen.type("\t");
  EXPECT_EQ(Shown<ContactVc>(contact).CustCode, "100021");

  const FormatSettings before = formats;
  const Window invoice = open(InvoiceClass);
  NewRecordCommand(invoice);
  screen.machine.setClock(2005, 6, 7);
  formats.dateSeparator = "/", formats.fourDigitYear = 1;
  screen.press(desk::Key::enter, false, true); // in the date field
  screen.type("\t");
  EXPECT_EQ(Shown<InvoiceVc>(invoice).InvDate, (tLongDate{7, 6, 2005}));
  formats = before;
}
