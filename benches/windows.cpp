// Measures how long the user waits until the screen shows what he has done, on Qt with a screen in memory. The column
// "theirs" has the limit that a user does not notice: 50 ms for a window, 5 ms for a key.
#include "app/program.h"
#include "app/wiring.h"
#include "classes/frame.h"
#include "classes/sales.h"
#include "core/services.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "desk/qt/qtdesktop.h"
#include "desk/queue_loop.h"
#include "exchange/company.h"
#include "exchange/import/import.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "support/bench.h"
#include "support/folder.h"
#include "support/paths.h"
#include "windows/frame/commands.h"
#include "windows/frame/startup.h"
#include "windows/records/fields.h"

#include <QApplication>
#include <QKeyEvent>
#include <QWidget>

namespace {

// Times the program on a demo company that is built in a temporary folder. `main` sets up the
// desktop, the language, the frame and the company, then runs three groups of measurements. They
// act through `Open`, `Close` and `Press`, which end in `Settle`, so a time includes the handling
// of events and the drawing. `Typical` reduces repeated runs to a median. Both limits are in
// seconds.
constexpr double windowLimit = 0.050, keyLimit = 0.005;

// Lets the program handle all waiting events, and Qt draw the result.
void Settle() {
  auto &loop = static_cast<desk::QueueLoop &>(desktop->loop);
  // Qt's events can put new ones in the program's queue, so both are served in turn until that
  // queue is empty.
  do {
    loop.handleWaiting();
    QCoreApplication::processEvents();
    QCoreApplication::processEvents();
  } while (!loop.waiting.empty());
}

void Press(int key, const QString &text = {}) {
  // Only the press is sent, without a release. It goes straight to the active window, so one must
  // be open.
  QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, text);
  QCoreApplication::sendEvent(QApplication::activeWindow(), &event);
  Settle();
}
void Type(std::string_view text) {
  // Qt's key codes for letters are those of the capitals: "x" is sent as key X with the text "x".
  for (const char letter : text) Press(std::toupper(letter), QString(QLatin1Char(letter)));
}

// Runs `work` several times, and returns the median of the times that it took. `between` runs after each, unmeasured.
double Typical(int times, const std::function<void()> &work, const std::function<void()> &between = {}) {
  std::vector<double> seconds;
  for (int i = 0; i < times; i++) {
    seconds.push_back(Seconds(work));
    if (between) between();
  }
  std::ranges::sort(seconds);
  // With 21 runs this is index 10, the eleventh shortest time, so a single slow run does not
  // count. `times` must be at least 1.
  return seconds[seconds.size() / 2];
}

Window Open(int windowClass, Recid record = 0) {
  const Window window = OpenWindowOfClass(windowClass, {.record = record});
  Settle();
  return window;
}
void Close(Window window) {
  CloseWindowSlot(window);
  Settle();
}
double TimeToOpen(int times, int windowClass, Recid record = 0) {
  // Both lambdas share this variable: each run stores its window here, and the unmeasured step
  // closes it before the next run.
  Window window = 0;
  return Typical(
      times, [&] { window = Open(windowClass, record); }, [&] { Close(window); });
}

void MeasureOpening(Recid invoice) {
  PrintComparison("an invoice opens", TimeToOpen(21, InvoiceClass, invoice), windowLimit);
  double slowest = 0;
  for (int windowClass = ToolBarClass + 1; windowClass < Language::windowClasses; windowClass++)
    if (WindowClassDefined(windowClass)) slowest = std::max(slowest, TimeToOpen(5, windowClass));
  PrintComparison("the slowest of all windows opens", slowest, windowLimit);
}

void MeasureInvoice(Recid invoice) {
  const Window window = Open(InvoiceClass, invoice);
  PrintComparison("Page Down to the next invoice", Typical(51, [] { Press(Qt::Key_PageDown); }), keyLimit);
  NewRecordCommand(window);
  FocusField(window, FieldNumber(window, &InvoiceVc::CustCode));
  Type("1001");
  FocusField(window, CellNumber(window, 0, &InvoiceVc::Row::ArtCode));
  const auto letter = [] { Type("x"); };
  PrintComparison("a letter in an invoice", Typical(51, letter, [] { Press(Qt::Key_Backspace); }), keyLimit);
  // Brings the cursor from one priced item to the next, unmeasured. The first "tent3" is typed
  // separately below, as `between` runs only after a measured Enter.
  const auto nextRow = [] { Type("1"), Press(Qt::Key_Return), Type("tent3"); };
  Type("tent3");
  PrintComparison("Enter after an item, which is priced",
                  Typical(
                      21, [] { Press(Qt::Key_Return); }, nextRow),
                  keyLimit);
  Close(window);
}

void MeasureLongList() {
  {
    // Lives until the inner block ends, so the update is over before the list is timed.
    const DbUpdate together;
    for (int i = 0; i < 100'000; i++) {
      Record<CustVc> customer;
      customer->Code = "C" + std::to_string(i), customer->Name = "Customer number " + std::to_string(i);
      StoreRecord(customer);
    }
  }
  PrintComparison("a list of 100,000 customers opens", TimeToOpen(21, CustomerListClass), windowLimit);
  const Window list = Open(CustomerListClass);
  Type("c5"), Press(Qt::Key_Return);
  PrintComparison("a row down in it", Typical(101, [] { Press(Qt::Key_Down); }), keyLimit);
  PrintComparison("a page down in it", Typical(51, [] { Press(Qt::Key_PageDown); }), keyLimit);
  Close(list);
}

} // namespace

int main(int count, char **arguments) {
  // The last 0 keeps a platform that is already set in the environment. Qt reads the variable when
  // the application is created, so this comes first.
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  // Hides Qt's messages about features that this screen lacks.
  qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &) {});
  const TestFolder folder;
  std::filesystem::copy(SourceFile("company/DEFAULT.TXT"), folder / "DEFAULT.TXT");
  const auto shown = desk::OpenQtDesktop(count, arguments);
  // `desktop` only points to the object; `shown` owns it and must live until the end.
  desktop = shown.get();
  if (!LoadLanguage().empty()) return 1;
  JoinTables();
  messageReceiver = [](int, std::string_view) {}; // no message boxes: there is no user to close them
  OpenFrame("");
  if (!MakeCompany(folder / "DEMO.ODB") || !ImportTextFile(SourceFile("company/DEMO.TXT"))) return 1;
  // Handles what the import left waiting, which would otherwise count in the first measurement.
  Settle();

  Record<InvoiceVc> invoice;
  ReadNthRecord(InvoiceVc::number, 1, invoice.buffer(), &invoice.id);
  MeasureOpening(invoice.id);
  MeasureInvoice(invoice.id);
  // Comes last, as its 100,000 customers would change the conditions of the other measurements.
  MeasureLongList();
  CloseAllWindowsAndDb();
}
