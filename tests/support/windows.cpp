/*
 * Describes small window classes for the tests, and opens and drives their windows on a desktop
 * without a screen. The first OpenWindows in a process adds the classes to the language, and later
 * ones find them there. Each one then connects the event loop to the frame program and starts with
 * a fresh `shell`. Tests post events and call `settle`, which handles them and paints, before they
 * look at a picture or title. The destructor closes the windows and forgets the rules, so that
 * nothing passes to the next test.
 */
#include "support/windows.h"

#include "classes/frame.h"
#include "definitions/compiler/windowbuilder.h"
#include "windows/frame/commands.h"
#include "windows/frame/frame.h"
#include "windows/frame/shell.h"
#include "windows/records/editor.h"
#include "windows/window/events.h"

namespace {

void DescribeReceipt(WindowBuilder &windows) {
  windows.begin("Receipt", test::receipt, wtRecord);
  windows.record("ReceiptVc");
  windows.place(20, 100, 520, 400);
  windows.limits(400, 200, 800, 0);
  windows.field(100, 20, 60, "Number", Editable::newOnly, "SerNr");
  windows.field(250, 20, 60, "Date", Editable::always, "TransDate");
  windows.field(100, 40, 200, "Comment", Editable::always, "Comment");
  windows.field(400, 40, 80, "Sum", Editable::never, "CurSum", true);
  windows.checkBox(400, 10, 1, "OK", "OKFlag");
  windows.tabButton(485, 60, 500, 100, 1, 0, "1");
  windows.tabButton(485, 100, 500, 140, 2, 0, "2");
  // Negative numbers count from the right and bottom edges. The window is 500 wide, so -30 puts
  // the right edge of the rows at 470, which leaves room for the tab buttons from 485 to 500.
  windows.matrix(10, 90, -30, -10, 20);
  windows.matrixScrollBar();
  windows.matrixKind("RowKind");
  windows.matrixClosed("RowOff");
  // The first argument is the kind of row that has the column: 1 here, and 5 for the discount rows
  // below. The two kinds share RecVal, at the same place.
  windows.column(1, 30, "Invoice", "InvNr");
  windows.column(1, 100, "Customer", "CustCode");
  // The columns that follow belong to tab 1, until the next call of columnTab. Those described
  // before it are on both tabs, and columnTab(0) goes back to that.
  windows.columnTab(1);
  windows.column(1, 200, "Text", "Spec");
  windows.column(1, 350, "Value", "RecVal", true);
  windows.columnTab(2);
  windows.column(1, 200, "Paid", "PaidDate");
  windows.columnTab(0);
  windows.labelColumn(5, 30, "Discount");
  windows.column(5, 350, "Value", "RecVal", true);
  windows.menuItem("Spread", 0, 1);
  windows.end();
}

// The window is 280 high, from 100 to 380. Page 0 takes 80 and each other page 90, so two of them
// fit below it (260), but a third does not (350).
void DescribeCustomer(WindowBuilder &windows) {
  windows.begin("Customer", test::customer, wtRecord);
  windows.record("CustVc");
  windows.place(20, 100, 420, 380);
  windows.page(0, 80, false, "", "Code");
  windows.pageTabs(3);
  windows.field(100, 20, 100, "Code", Editable::newOnly, "Code");
  windows.field(100, 40, 200, "Name", Editable::always, "Name");
  windows.page(1, 90, false, "Address", "Addr1");
  windows.field(100, 20, 200, "Address", Editable::always, "Addr1");
  windows.page(2, 90, false, "Terms", "PayDeal");
  windows.field(100, 20, 40, "Terms", Editable::always, "PayDeal");
  windows.page(3, 90, false, "Contact", "Phone");
  windows.field(100, 20, 100, "Phone", Editable::always, "Phone");
  windows.end();

  windows.begin("Customers", test::customers, wtList);
  windows.record("CustVc");
  // Connects the list to the class that shows a single customer.
  windows.detailClass(test::customer);
  windows.place(10, 80, 410, 380);
  windows.searchField("Search");
  windows.listArea(0, 20, -16, -40);
  windows.listColumn(10, 10, "Code", "Code", false, "Code");
  windows.listColumn(120, 120, "Name", "Name", false, "Name");
  windows.end();
}

// Page 0 stays at the top, and pages 1 and 2 take turns below it: 130 + 150 = 280 fits in the
// height of 320, but another 150 would not.
void DescribeEverything(WindowBuilder &windows) {
  windows.begin("Everything", test::everything, wtRecord);
  windows.record("ReceiptVc");
  windows.place(20, 100, 520, 420);
  windows.page(0, 130, false, "", "Comment");
  windows.pageTab(1, 10, 70, "Rows");
  windows.pageTab(2, 70, 130, "More");
  windows.field(80, 20, 160, "Comment", Editable::always, "Comment");
  windows.checkBox(80, 30, 1, "Approved", "OKFlag");
  windows.frame(260, 10, 380, 70, "Kind");
  // Both radio buttons belong to HistDone. The third argument, 0 or 1, is the value that each
  // stands for.
  windows.radioButton(270, 22, 0, 1, "Cash", "HistDone");
  windows.radioButton(270, 42, 1, 1, "Bank", "HistDone");
  windows.button(80, 60, 160, 82, 1, "Work out");
  // The click tests find this icon by its index 0 and store the record with it, so another icon
  // must not come before it.
  windows.icon(440, 30, 21, 21, static_cast<int>(ToolCommands::defaultAction), 0, "Store");
  windows.page(1, 150, true, "Rows", "Rows");
  windows.tabButton(480, 30, 495, 50, 1, 0, "A");
  windows.tabButton(480, 50, 495, 70, 2, 0, "B");
  windows.matrix(10, 30, -40, -10, 20);
  windows.matrixScrollBar();
  windows.matrixKind("RowKind");
  windows.column(1, 30, "Text", "Spec");
  windows.columnTab(1);
  windows.column(1, 250, "Value", "RecVal", true);
  windows.columnTab(2);
  windows.column(1, 250, "Paid", "PaidDate");
  windows.columnTab(0);
  // The last argument names the field that gets the focus when the page is opened, here TransDate.
  windows.page(2, 150, true, "More", "TransDate");
  windows.text(10, 20, "A remark");
  windows.field(80, 50, 80, "Date", Editable::always, "TransDate");
  windows.end();
}

void DescribeOthers(WindowBuilder &windows) {
  windows.begin("Choices", test::choices, wtPlain);
  windows.place(50, 120, 250, 320);
  windows.placement(2);
  windows.listBox(5, 5, -5, -5);
  windows.end();

  windows.begin("Accounts", test::accounts, wtBlockRows);
  // Rows of a settings block: the class names the block by its number, where the others name a
  // record.
  windows.block(130);
  windows.place(20, 100, 420, 400);
  windows.matrix(10, 40, -30, -10, 50);
  windows.matrixScrollBar();
  windows.column(1, 30, "Code", "Code");
  windows.column(1, 80, "Account", "SalesAcc0");
  windows.column(1, 200, "Comment", "Comment");
  windows.end();

  windows.begin("Bar", test::bar, wtBar);
  windows.place(0, 80, 100, 120);
  windows.end();
}

// Gives names to the window classes of the tests: scripts and saved window positions refer to classes by name.
void NameClasses(LanguageBuilder &builder) {
  // The classes accounts, everything and bar get no constant here.
  for (const auto &[name, windowClass] : {std::pair("TestReceiptClass", test::receipt),
                                          {"TestCustomerClass", test::customer},
                                          {"TestCustomersClass", test::customers},
                                          {"TestChoicesClass", test::choices}})
    builder.constant(name, windowClass);
}

// The program opens these two window classes by their numbers, so they have to exist in the language.
void DescribeFixed(WindowBuilder &windows, const Language &language) {
  for (const auto &[windowClass, type] : {std::pair(JobListClass, wtPlain), {ProgressClass, wtBar}})
    if (!language.windows[windowClass].defined()) {
      windows.begin("", windowClass, type);
      windows.place(100, 200, 450, 260);
      windows.end();
    }
}

// Works on a copy of the language, which comes into use only when all classes have been described.
// The builders collect faults instead of stopping, and the first one is thrown at the end.
bool AddTestWindows() {
  Language language = TheLanguage();
  Faults faults;
  LanguageBuilder builder(language, faults);
  WindowBuilder windows(builder, faults);
  NameClasses(builder);
  DescribeReceipt(windows);
  DescribeCustomer(windows);
  DescribeEverything(windows);
  DescribeOthers(windows);
  DescribeFixed(windows, language);
  UseLanguage(std::move(language));
  for (const std::string &fault : faults.list()) throw std::runtime_error(fault);
  return true;
}

} // namespace

OpenWindows::OpenWindows() {
  // A static is initialised once, so the classes are not described again for each test. If
  // AddTestWindows throws, the next OpenWindows tries again.
  static const bool added = AddTestWindows();
  static_cast<void>(added);
  screen.loop.serve(&FrameProgram());
  shell = {};
}

OpenWindows::~OpenWindows() {
  // Goes through all slots, open or not. The company still exists here, as members are destroyed
  // after this body.
  for (Window window = 1; window <= LastWindow; window++) CloseWindowSlot(window);
  FreeClosedRecords();
  ForgetWindowRules();
}

Window OpenWindows::open(int windowClass) {
  const Window window = CreateWindowOfClass(windowClass);
  settle();
  return window;
}

void OpenWindows::settle() {
  // Events come first, as they may change what has to be painted.
  screen.loop.handleWaiting();
  FrameProgram().settled();
}

desk::ScreenlessSurface &OpenWindows::picture(Window window) {
  // Without this, the picture could miss the effect of events that were just posted. `title` does
  // not settle, so a test that posts events itself has to do so.
  settle();
  return screen.windows.window(WindowAt(window).shown).surface;
}
std::string OpenWindows::title(Window window) { return screen.windows.window(WindowAt(window).shown).title; }

std::string OpenWindows::editorText(Window window) { return HasEditor(window) ? EditorText(window).str() : "none"; }

void OpenWindows::retype(Window window, std::string_view text) {
  // From 0 to -1 is the whole text, so nothing of the old text remains. No key is pressed, and the
  // field is still being edited afterwards.
  SetEditSelection(window, 0, -1);
  EditorReplaceSelection(window, text);
}
