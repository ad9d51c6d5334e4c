#include "output/remoteruns.h"

#include "blocks/PrintersBlock.h"
#include "core/userbreak.h"
#include "database/network/client.h"
#include "database/records/records.h"
#include "messages/Program.h"
#include "output/documentcount.h"
#include "output/needs.h"
#include "output/questions.h"
#include "output/replay.h"
#include "output/runs.h"
#include "output/serving.h"

// ---- the requests ---------------------------------------------------------------------------------------------------

namespace {

// Sends the output to the workstation that the settings "Printers" name for this printer. If the settings have no such
// printer, `name` is taken as the name of a workstation.
void ChoosePrinter(std::string_view name) {
  for (const PrintersBlock &printer : SettingsRows<PrintersBlock>())
    if (name.empty() || PStrCompare(printer.Printer, name) == 0) {
      SendOutputTo(printer.UserName);
      return;
    }
  SendOutputTo(name);
}

template <RequestCode Code> struct ReportRequest {
  static constexpr auto code = Code;
  str255 printer;
  RcVc spec;

  // A negative `spec.rn` means: print documents, and mark them as printed. Only the request documentBatch may do this,
  // as a report must not change records.
  void body(auto &wire) {
    wire(printer, spec);
    wire.require(spec.rn >= 0 || code == RequestCode::documentBatch);
  }
  bool allowed() { return MayPrint(spec.rn); }
  void serve() {
    currentRun = spec;
    if (spec.Media == Medium::printer) ChoosePrinter(printer);
    ReportDispatcher();
  }
};

struct ExportRequest {
  static constexpr auto code = RequestCode::exportJob;
  std::int16_t number;
  RcVc spec;

  void body(auto &wire) { wire(number, spec); }
  bool allowed() { return MayRunReport(number); }
  void serve() {
    currentRun = spec;
    currentRun.rn = number;
    RunExportJob();
  }
};

struct MaintenanceRequest {
  static constexpr auto code = RequestCode::maintenance;
  RcVc spec;
  str255 question = {};
  DocumentCount counted = {};

  void body(auto &wire) { wire(spec); }
  void reply(auto &wire) { wire(question, counted.message, counted.documents); }
  bool allowed() { return MayRunDocument(spec.rn); }
  void serve() {
    currentRun = spec;
    DispatchMaintenance();
    question = std::exchange(questionOfRun, {});
    counted = documentsOfRun;
  }
};

// The number of a batch job is also the code of its request.
template <int Job> struct BatchJobRequest {
  static constexpr auto code = static_cast<RequestCode>(Job);
  RcVc spec;
  DocumentCount counted = {};

  void body(auto &wire) { wire(spec); }
  void reply(auto &wire) { wire(counted.message, counted.documents); }
  void serve() {
    currentRun = spec;
    RunBatchJob(Job);
    counted = documentsOfRun;
  }
};

} // namespace

std::span<const Request> RunRequests() {
  static constexpr Request requests[] = {
      RequestOf<ReportRequest<RequestCode::report>>,
      RequestOf<ReportRequest<RequestCode::documentBatch>>,
      RequestOf<ExportRequest>,
      RequestOf<MaintenanceRequest>,
      RequestOf<BatchJobRequest<BatchJob::paymentProposal>>,
      RequestOf<BatchJobRequest<BatchJob::purchaseOrdersFromStock>>,
      RequestOf<BatchJobRequest<BatchJob::productionsFromStock>>,
      RequestOf<BatchJobRequest<BatchJob::budgetFromQuotation>>,
      RequestOf<BatchJobRequest<BatchJob::pricesFromGoodsReceipt>>,
  };
  return requests;
}

// ---- the client -----------------------------------------------------------------------------------------------------

namespace {

Replay replay;
bool runIsOwn = false;

template <class Call> Call Ask(Call call) {
  const RunAtServer run(call.spec);
  AskServer(call);
  return call;
}

} // namespace

RunAtServer::RunAtServer(const RcVc &spec) {
  runIsOwn = true;
  userBreak = false;
  replay.expect(spec);
}

RunAtServer::~RunAtServer() {
  runIsOwn = false;
  const bool cutShort = replay.isOpen() && !userBreak && IsConnected();
  replay.breakOff();
  if (cutShort) ShowLangMessage(msg::RunNotFinished);
}

bool ReplayChunk(MessageReader &chunk) {
  if (!runIsOwn) { // the server prints another user's report on this client's printer
    userBreak = false;
    replay.expect({});
  }
  PollUserBreak();
  return !replay.carryOut(chunk);
}

void ReportAtServer() { Ask(ReportRequest<RequestCode::report>{{}, currentRun}); }
void ExportAtServer() { Ask(ExportRequest{currentRun.rn, currentRun}); }
void MaintenanceAtServer() {
  const auto answered = Ask(MaintenanceRequest{currentRun});
  questionOfRun = answered.question;
  documentsOfRun = answered.counted;
}

void BatchJobAtServer(int job) {
  SendRequest(
      static_cast<RequestCode>(job), [](MessageWriter &wire) { wire(currentRun); },
      [](MessageReader &wire) { wire(documentsOfRun.message, documentsOfRun.documents); });
}
