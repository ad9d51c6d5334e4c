// Shows messages to the user, remembers which field was wrong (errorPosition), and shows the progress of long jobs.
#include "classes/frame.h"
#include "core/drawing.h"
#include "core/services.h"
#include "database/records/holds.h"
#include "database/records/needs.h"
#include "database/records/session.h"
#include "messages/Editing.h"
#include "messages/Jobs.h"
#include "messages/Moving.h"
#include "output/findings.h"
#include "texts/LongJobs.h"
#include "windows/frame/progress.h"
#include "windows/frame/startup.h"
#include "windows/window/layout.h"
#include "windows/window/painting.h"
#include "windows/window/window.h"

#include <algorithm>

ErrorPosition errorPosition;

// True for messages that report a success: they are shown without the error sign. A text of several lines always gets
// the sign, as the further lines may name a problem.
static bool IsGoodNews(int number, std::string_view text) {
  constexpr int good[] = {msg::ImportDone, msg::InvoiceMade, msg::NumberWasTaken, msg::NumberOfOtherDate,
                          msg::OnPurchaseOrder};
  return std::ranges::count(good, number) > 0 && text.find('\n') == text.npos;
}

void ShowErrorMessage(int number, std::string_view text) {
  messageCount++;
  if (messageReceiver) return messageReceiver(number, text);
  std::string message;
  if (number != 0) {
    message = GetLangText(number).str();
    if (message.empty()) message = "Internal error " + std::to_string(number) + " ";
  }
  // If a database transaction is open, the message is shown when it has ended: until then no other user can store
  // anything, and reading a message may take long.
  AfterHolds([isGood = IsGoodNews(number, text), all = message.append(text)] {
    isGood ? M4TellBox(all) : void(M4ErrorBox(all));
  });
}

int SetFieldError(int message, std::string_view text, int field) {
  if (message != 0) ShowErrorMessage(message, text);
  errorPosition = {.field = static_cast<std::int16_t>(field)};
  return -1;
}

int SetCellError(int message, std::string_view text, int rowsField, int row, int column) {
  SetFieldError(message, text, rowsField);
  errorPosition.row = static_cast<std::int16_t>(row);
  errorPosition.column = static_cast<std::int16_t>(column);
  return -1;
}

// ---- progress -------------------------------------------------------------------------------------------------------

static std::string progress;

void DrawProgressText(Window window) {
  constexpr int x = 70, y = 31;
  const DrawOn port(window);
  PortFillRect(InitRect(x, y - 12, ClientRect(window).right - 1, y + 4), Pen::lightGrey);
  PortSetTextStyle({.transparent = true});
  PortDrawText(x, y, progress);
}

void ShowProgressText(std::string_view text) {
  progress = text;
  Window window = FindWindowOfClass(ProgressClass);
  if (!window) {
    window = CreateWindowOfClass(ProgressClass);
    PaintWindowStatics(window); // while a job runs, the new window would not be painted by itself
  }
  DrawProgressText(window);
  WaitCursor();
}

void CloseProgressWindow() {
  const Window window = FindWindowOfClass(ProgressClass);
  if (!window) return;
  CloseWindowSlot(window);
  ArrowCursor();
}

namespace {

struct {
  bool counts = false;
  long start = 0, told = 0; // milliseconds; `told`: when the number of records was last shown
  int records = 0;
  std::string text;
} job;

} // namespace

CountsRecords::CountsRecords(bool counts) { job = {.counts = counts, .start = desktop->machine.milliseconds()}; }
CountsRecords::~CountsRecords() {
  job.counts = false;
  CloseProgressWindow();
}

void CountRecord() {
  constexpr long moment = 3000, pause = 500;
  if (!job.counts) return;
  job.records++;
  const long now = desktop->machine.milliseconds();
  if (now - job.start < moment || now - job.told < pause) return;
  if (FindWindowOfClass(ProgressClass) && progress != job.text) return;
  job.told = now;
  job.text = GetLangText(texts::LongJobs::RecordsSoFar).str() + std::to_string(job.records);
  ShowProgressText(job.text);
}
