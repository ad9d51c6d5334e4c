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
// During an import, clients cannot store records. But they can while the import waits for the user's answer in a
// dialog, as it then counts as a report.
std::optional<RequestClass> ClassOfOwnJob() {
  if (!shell.jobRunning) return {};
  return shell.looksAround ? classOfJob : RequestClass::report;
}

bool MayStartJob() {
  if (IsWorkUnderWay()) desktop->machine.beep();
  return !IsWorkUnderWay();
}

// Calls `run`, unless another job is running. `currentRun` has the settings of the running job, so callers may change
// it only inside `run`.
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
    const CountsRecords counts(!IsClient()); // shows how many records the job has read; a client does not know this
    currentRun = spec;
    RunMaintenance();
  });
}

bool StartBatchJob(Window window, int job) {
  if (!CommitFieldEdit(window)) return false;
  const RcVc spec = Shown<RcVc>(window);
  if (!MayStartJob() || !CloseWindowAsk(window)) return false;
  RunAlone(RequestClass::longJob, [&] {
    const CountsRecords counts(!IsClient()); // shows how many records the job has read; a client does not know this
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
