#include "output/runs.h"

#include "core/files.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/records/route.h"
#include "database/records/session.h"
#include "definitions/language.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/documentcount.h"
#include "output/documents.h"
#include "output/findings.h"
#include "output/medium.h"
#include "output/needs.h"
#include "output/questions.h"
#include "output/remoteruns.h"
#include "output/selections.h"
#include "output/serving.h"
#include "output/textfile.h"
#include "output/writer.h"
#include "texts/Program.h"

#include <tuple>

RcVc currentRun;
bool runFailed = false;
DocumentCount documentsOfRun;
RunTable reports, exports, maintenances, batchJobs;
std::uint32_t messageCount = 0;

str255 questionOfRun;

void FailRun(int message, std::string_view text) {
  runFailed = true;
  messageCount++;
  ShowErrorMessage(message, text);
}

static bool isCounting = false;

// Shows the number in the progress window, so that the user sees how far the job is.
void CountDocuments(int count) {
  documentsOfRun.documents += count;
  if (isCounting && !ServingClient())
    ShowProgressText(GetLangText(documentsOfRun.message).str() + std::to_string(documentsOfRun.documents));
}

std::function<void(RcVc &)> Counting(int message, std::function<void(RcVc &)> body) {
  return [message, body = std::move(body)](RcVc &spec) {
    const bool hadFailed = std::exchange(runFailed, false);
    documentsOfRun = {static_cast<std::int16_t>(message)};
    isCounting = true;
    body(spec);
    isCounting = false;
    if (!ServingClient()) CloseProgressWindow();
    if (runFailed && documentsOfRun.documents == 0) documentsOfRun = {};
    runFailed |= hadFailed;
  };
}

bool UserAgrees(int question, std::string_view text) {
  if (!(currentRun.*HasAgreed)) questionOfRun = GetLangText(question).str() + std::string(text);
  return currentRun.*HasAgreed != 0;
}

namespace {

// An object of this class shows `message` when it is destroyed, if the report or job has written nothing, stored
// nothing and shown no message.
class Findings {
public:
  explicit Findings(int message) : message_(message) {}
  ~Findings() {
    if (!userBreak && questionOfRun.empty() && sofar() == before_) ShowLangMessage(message_);
  }
  Findings(const Findings &) = delete;

private:
  static std::tuple<std::uint32_t, std::uint32_t, std::uint32_t> sofar() {
    return {writtenCount, storeCount, messageCount};
  }

  const int message_;
  const std::tuple<std::uint32_t, std::uint32_t, std::uint32_t> before_ = sofar();
};

} // namespace

void RunTable::add(std::span<const Run> runs) {
  for (const Run &run : runs) runs_[run.number] = run;
}

const Run *RunTable::find(int number) const {
  const auto found = runs_.find(number);
  return found == runs_.end() ? nullptr : &found->second;
}

void RunTable::run(RcVc &spec) const {
  if (const Run *run = find(spec.rn)) run->body(spec);
}

void SetReportDatesToToday() { currentRun.sStartDate = currentRun.sEndDate = Today(); }

namespace {

// Reports and exports switch the thousands separators in numbers on or off. An object of this class restores the
// setting when the report or export ends.
class KeepGrouping {
public:
  ~KeepGrouping() { formats.grouping = before_; }

private:
  bool before_ = formats.grouping;
};

// The user's rights are checked here whatever starts the report or job: a list, a menu, a click in a report or a
// client.
bool HasRightToRun(bool may) {
  if (!may) FailRun(msg::NoRight);
  return may;
}
bool HasRightToReport() { return HasRightToRun(MayPrint(currentRun.rn)); }

void OpenOutput(const RunTable &runs) {
  userBreak = false;
  currentRun.SelItem = -1;
  if (currentRun.Media != Medium::textFile) return;
  const Run *run = runs.find(currentRun.rn);
  outputFile.readers = run && run->hasWholeCompany ? TextFile::userAndGroup : TextFile::asUsual;
  run && run->openFile ? run->openFile(currentRun) : OpenChosenFile();
  if (run && run->dropsEmptyFile) outputFile.dropIfEmpty();
  if (run && run->hasWholeCompany) outputFile.keepEarlierBackup();
}

// Shows how many documents the job has made. If it has made none, another message was already shown.
void TellHowManyDocuments() {
  if (!documentsOfRun.message || documentsOfRun.documents <= 0) return;
  const std::string count = std::to_string(documentsOfRun.documents);
  if (messageReceiver) return messageReceiver(documentsOfRun.message, count);
  M4TellBox(GetLangText(documentsOfRun.message).str() + count);
}

} // namespace

// ---- starting a run -------------------------------------------------------------------------------------------------

void OpenChosenFile(std::string_view proposedName) {
  if (const auto name = ChooseSaveFile(proposedName))
    OpenOutputFile(*name);
  else
    userBreak = true;
}

void RunReportWithOutput() {
  if (!HasRightToReport()) return; // checked before a file is made
  const KeepGrouping grouping;
  // Some reports consist of several journals. In a DocumentBatch, the user is asked for the printer only once, and all
  // journals go into one file.
  std::optional<DocumentBatch> journals;
  if (currentRun.rn >= 0) journals.emplace();
  OpenOutput(reports);
  if (!userBreak) RunReport();
  journals.reset();
  CloseOutputFile();
}

void RunReport() {
  // Reports are made at the server, but a client prints documents (negative numbers) itself.
  IsClient() && currentRun.rn >= 0 ? ReportAtServer() : ReportDispatcher();
}

void RunExportJob() {
  if (!HasRightToRun(MayRunReport(currentRun.rn))) return;
  const KeepGrouping grouping;
  currentRun.ExportJobMark = 1;
  userBreak = false;
  if (!ServingClient()) OpenOutput(exports);
  if (!userBreak) {
    OpenStatusWindow(GetLangText(texts::Program::Export));
    if (IsClient()) {
      ExportAtServer();
    } else {
      RepStart({});
      if (!userBreak) RunExport(currentRun.rn);
      RepEnd();
    }
    CloseStatusWindow();
  }
  currentRun.ExportJobMark = 0;
  convertFileCodes = false;
  CloseOutputFile();
}

bool FinishExportFile() {
  RepEnd();
  if (!ServingClient())
    CloseOutputFile();
  else if (!WaitUntilOutputIsTaken())
    userBreak = true;
  return !userBreak && currentRun.Media == Medium::textFile;
}

void RunMaintenance() {
  if (!HasRightToRun(MayRunDocument(currentRun.rn))) return;
  const OwnBreak own;
  const auto run = [] { IsClient() ? MaintenanceAtServer() : DispatchMaintenance(); };
  run();
  // If the job has a question, it is asked now, and the job is started again if the user agrees (questions.h).
  if (const str255 question = std::exchange(questionOfRun, {}); !question.empty()) {
    currentRun.*HasAgreed = M4AskYesNoCancel(question, desk::Answer::no) == desk::Answer::yes;
    if (!(currentRun.*HasAgreed)) return void(runFailed = true);
    run();
  }
  TellHowManyDocuments();
}

void RunBatchJob(int job) {
  if (!MayRunBatchJob(job, currentRun)) return void(runFailed = true);
  const OwnBreak own;
  currentRun.rn = static_cast<std::int16_t>(job);
  documentsOfRun = {};
  if (IsClient()) {
    BatchJobAtServer(job);
  } else {
    const Findings findings(msg::NothingToDo);
    batchJobs.run(currentRun);
  }
  if (!ServingClient()) TellHowManyDocuments();
}

// ---- where the database is open -------------------------------------------------------------------------------------

void ReportDispatcher() {
  if (!HasRightToReport()) return;
  const MediumKind *medium = FindMedium(currentRun.Media);
  formats.grouping = medium && medium->forPeople;
  userBreak = false;
  if (CheckReportPeriod(currentRun)) {
    if (currentRun.Media == Medium::printer && currentRun.rn > 0) RepPageSetup(currentRun.rn);
    const Findings findings(msg::NothingFound);
    reports.run(currentRun);
  }
  formats.grouping = false;
}

void RunExport(int number) {
  currentRun.rn = static_cast<std::int16_t>(number);
  TidySelections(currentRun, TheLanguage().exports);
  currentRun.StartMonth = MonthIndex(currentRun.sStartDate);
  currentRun.EndMonth = MonthIndex(currentRun.sEndDate);
  const Findings findings(msg::NothingFound);
  exports.run(currentRun);
}

void DispatchMaintenance() {
  userBreak = false;
  const Findings findings(msg::NothingToDo);
  const DocumentBatch batch; // if the job prints documents, the user is asked for the printer only once
  documentsOfRun = {};
  TidySelections(currentRun, TheLanguage().maintenances);
  const Run *run = maintenances.find(currentRun.rn);
  if (run && (!run->check || run->check(currentRun))) run->body(currentRun);
}
