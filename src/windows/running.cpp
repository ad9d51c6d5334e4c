// Print and OK in the windows that describe a report, an export or a maintenance.
#include "output/jobqueue.h"
#include "output/needs.h"
#include "windows/classes.h"
#include "windows/commands.h"
#include "windows/events.h"
#include "windows/fields.h"
#include "windows/jobs.h"
#include "windows/navigators.h"
#include "windows/records.h"

namespace {

// What the window describes, on another medium.
void RunOn(Window window, std::int16_t medium) {
  if (WindowClassOf(window) == ReportNavClass) {
    Shown<RcVc>(window).Media = medium;
    InvalidateWindowRecord(window);
    return RunNavigatorEntry(window);
  }
  const WindowType type = WindowTypeOf(window);
  if (type != wtReport && type != wtReportSpec) return;
  CommitFieldEdit(window);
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

void RunSpecification(Window window) {
  CommitFieldEdit(window);
  const RcVc spec = Shown<RcVc>(window);
  if (spec.OKmode) return; // a queued job, only shown
  const bool wait = spec.Media == Medium::queue;
  if (!wait && !MayStartJob()) return;
  if (wait && AskBeforeQueueJob(window) && !QueueReportJob(spec, Medium::printer)) return;
  CloseWindowSlot(window);
  if (!wait) StartReport(spec);
}

void RunExportSpecification(Window window) {
  CommitFieldEdit(window);
  RcVc spec = Shown<RcVc>(window);
  if (!MayStartJob()) return;
  if (CheckRunPeriod(spec)) {
    CloseWindowSlot(window);
    StartExport(spec);
  } else {
    FocusErrorPosition(window, errorPosition);
    InvalidateWindowRecord(window);
  }
}

void RunMaintenanceSpecification(Window window) {
  CommitFieldEdit(window);
  if (!MayStartJob()) return;
  const RcVc spec = Shown<RcVc>(window);
  CloseWindowSlot(window);
  StartMaintenance(spec);
}
