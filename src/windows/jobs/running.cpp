// What the command Print and the OK button do in the windows from which reports, exports and maintenances are started.
#include "classes/frame.h"
#include "output/jobqueue.h"
#include "output/needs.h"
#include "windows/frame/commands.h"
#include "windows/jobs/jobs.h"
#include "windows/jobs/navigators.h"
#include "windows/records/editor.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/events.h"

namespace {

// Runs the report that belongs to the window and sends it to `medium`, such as a printer. The window can be a finished
// report, the settings for a report, or the list of reports with one selected.
void RunOn(Window window, std::int16_t medium) {
  if (WindowClassOf(window) == ReportNavClass) {
    Shown<RcVc>(window).Media = medium;
    InvalidateWindowRecord(window);
    return RunNavigatorEntry(window);
  }
  const WindowType type = WindowTypeOf(window);
  if (type != wtReport && type != wtReportSpec) return;
  if (!CommitFieldEdit(window)) return;
  RcVc spec = Shown<RcVc>(window);
  spec.Media = medium;
  StartReport(spec);
}

bool RunsReports(Window window) {
  const WindowType type = WindowTypeOf(window);
  return type == wtReport || type == wtReportSpec || WindowClassOf(window) == ReportNavClass;
}

} // namespace

void PrintCommand(Window window) {
  if (!IsWindowOpen(window)) return;
  if (!MayStartJob()) return;
  if (RunsReports(window)) return RunOn(window, Medium::printer);
  if (WindowClassOf(window) == JobListClass) return StartQueuedReports([window] { FillNavigator(window); });
  currentRun.Media = Medium::printer;
  TellRunOrPrint(window);
}
void RunToScreenCommand(Window window) {
  if (WindowTypeOf(window) != wtReport) RunOn(window, Medium::window);
}
void RunToFileCommand(Window window) {
  if (WindowClassOf(window) != ReportNavClass) RunOn(window, Medium::textFile);
}

// Checks the user's settings for a report or job before their window closes. If the check fails, the window stays open,
// and the focus goes to the field with the wrong value.
static bool MayRun(Window window, RcVc &spec, bool (*check)(RcVc &)) {
  if (!MayStartJob()) return false;
  errorPosition = {.field = -1};
  const int focus = WindowFocusField(window);
  if (check(spec)) return true;
  FocusErrorPosition(window, errorPosition);
  if (!HasEditor(window) && !FocusField(window, FieldNumber(window, &RcVc::Period2Str))) FocusField(window, focus);
  return false;
}

void RunSpecification(Window window) {
  if (!CommitFieldEdit(window)) return;
  RcVc spec = Shown<RcVc>(window);
  if (spec.OKmode) return; // the window shows the settings of a waiting report, and cannot start it
  if (spec.Media == Medium::queue) {
    if (!AskBeforeQueueJob(window) || QueueReportJob(spec, Medium::printer)) CloseWindowAsk(window);
    ShowQueuedReports();
  } else if (MayRun(window, spec, CheckReportPeriod) && CloseWindowAsk(window)) {
    StartReport(spec);
  }
}

void RunExportSpecification(Window window) {
  if (!CommitFieldEdit(window)) return;
  RcVc spec = Shown<RcVc>(window);
  if (MayRun(window, spec, CheckRunPeriod) && CloseWindowAsk(window)) StartExport(spec);
}

void RunMaintenanceSpecification(Window window) {
  if (!CommitFieldEdit(window)) return;
  const RcVc spec = Shown<RcVc>(window);
  if (MayStartJob() && CloseWindowAsk(window)) StartMaintenance(spec);
}
