#include "windows/jobs/jobs.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "database/network/needs.h"
#include "database/records/session.h"
#include "messages/Jobs.h"
#include "output/jobqueue.h"
#include "output/runs.h"
#include "values/Medium.h"
#include "windows/frame/bars.h"
#include "windows/frame/commands.h"
#include "windows/frame/progress.h"
#include "windows/frame/shell.h"
#include "windows/needs.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"
#include "windows/window/positions.h"

bool IsWorkUnderWay() { return shell.jobRunning || (shell.eventsAtHand > 1 && !shell.modal); }

constexpr int textBackup = 127;

static RequestClass classOfJob;
std::optional<RequestClass> ClassOfOwnJob() {
  if (!shell.jobRunning) return {};
  // If `looksAround` is false, the job waits for the user in a dialog, which may take long. So clients may store
  // records, as they may while a report runs.
  return shell.looksAround ? classOfJob : RequestClass::report;
}

bool MayStartJob() {
  if (IsWorkUnderWay()) desktop->machine.beep();
  return !IsWorkUnderWay();
}

// Calls `run`, unless another job is running. Callers set `currentRun` only inside `run`, because it has the settings
// of the job that is running.
template <class Work> static void RunAlone(RequestClass kind, Work run) {
  if (!MayStartJob()) return;
  const OwnBreak own;
  classOfJob = kind;
  shell.jobRunning = true;
  run();
  shell.jobRunning = false;
  ShowRecordsAsStored();
  shell.commandsChanged = true;
}

void StartReport(const RcVc &spec) {
  RunAlone(spec.rn < 0 ? RequestClass::longJob : RequestClass::report, [&] {
    currentRun = spec;
    currentRun.Running = 0;
    if (spec.Media == Medium::window) ReadReportPosition();
    RunReportWithOutput();
  });
}

void StartExport(const RcVc &spec) {
  RunAlone(RequestClass::longJob, [&] {
    currentRun = spec;
    const bool hadFailed = std::exchange(runFailed, false);
    RunExportJob();
    const bool isBackup = spec.rn == textBackup && spec.Media == Medium::textFile;
    if (isBackup && !runFailed && !userBreak) ShowInStatusLine(GetLangText(msg::BackupDone));
    runFailed |= hadFailed;
  });
}

void StartImport(const RcVc &spec) {
  RunAlone(RequestClass::longJob, [&] {
    currentRun = spec;
    ImportTextFileDialog();
  });
}

void StartMaintenance(const RcVc &spec) {
  RunAlone(RequestClass::longJob, [&] {
    const CountsRecords counts(!IsClient()); // the server does not tell its client how many records it has read
    currentRun = spec;
    RunMaintenance();
  });
}

bool StartBatchJob(Window window, int job) {
  if (!CommitFieldEdit(window)) return false;
  const RcVc spec = Shown<RcVc>(window);
  if (!MayStartJob() || !CloseWindowAsk(window)) return false;
  RunAlone(RequestClass::longJob, [&] {
    const CountsRecords counts(!IsClient()); // the server does not tell its client how many records it has read
    currentRun = spec;
    RunBatchJob(job);
  });
  InvalidateWindow(0);
  return false;
}

void RunAsJob(const std::function<void()> &work) { RunAlone(RequestClass::report, work); }

void StartQueuedReports(const std::function<void()> &changed) {
  RunAlone(RequestClass::report, [&] { RunQueuedReportJobs(changed); });
}
