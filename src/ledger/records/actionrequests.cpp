// Lets the user of a client start record actions, such as approving an invoice. They run on the server. Only printing
// is done by the client itself.
#include "blocks/AutoActionBlock.h"
#include "core/userbreak.h"
#include "database/network/needs.h"
#include "ledger/door.h"
#include "ledger/records/actions.h"
#include "output/documents.h"
#include "output/needs.h"
#include "output/remoteruns.h"
#include "windows/needs.h"

#include <algorithm>

namespace {

// Whether the action only prints, opens a window or shows a message. Such actions run in the client, not on the server.
bool PrintsOnly(const RecordAction *action) { return action && action->whileEdited == Edited::runs; }

// Whether the user may start the action. If not, a message names the right that he lacks.
bool HasRightToAction(int action, Register number, std::span<const Recid> ids) {
  const RecordAction *found = FindRecordAction(action, number);
  if (!PrintsOnly(found) && !HasRightToRegister(number)) return false;
  if (!found || (!found->makes && !found->prints)) return true;
  if (found->makes) return HasRightToRegister(found->makes);
  const RecordBuffer record(number);
  return std::ranges::all_of(ids, [&](Recid id) {
    return !ReadRecordById(number, id, record.get()) || HasRight(MayPrint(found->prints(record.get())));
  });
}

void IdsOn(auto &wire, std::vector<Recid> &ids) {
  auto bytes = static_cast<std::int32_t>(ids.size() * sizeof(Recid));
  wire(bytes);
  wire.require(bytes >= 0 && bytes <= LargestMessage);
  if (!wire.failed()) ids.resize(bytes / sizeof(Recid));
  for (Recid &id : ids) wire(id);
}

struct ActionOnList {
  static constexpr auto code = RequestCode::actionOnList;
  Register number;
  std::int16_t action;
  std::vector<Recid> ids;

  void body(auto &wire) {
    wire.registerNumber(number);
    wire(action);
    IdsOn(wire, ids);
  }
  void serve() {
    if (HasRightToAction(action, number, ids)) RunActionOnList(action, number, ids);
  }
};

// An approval after which the documents are printed. The server only approves the records, and returns the ids of the
// approved ones. The client then prints these.
struct ApprovalToPrint : ActionOnList {
  static constexpr auto code = RequestCode::approvalToPrint;
  std::vector<Recid> approved;

  void reply(auto &wire) { IdsOn(wire, approved); }
  void serve() {
    if (HasRightToAction(action, number, ids)) RunActionOnList(action, number, ids, &approved);
  }
};

bool PrintsAfterwards(int action) {
  const auto &print = Settings<AutoActionBlock>();
  return (action == RecordActions::approveInvoice && print.PrintInvoice == 1) ||
         (action == RecordActions::approveShipment && print.PrintShipment == 1);
}

void AskForAction(auto &request) {
  const RunAtServer run;
  AskServer(request);
}

struct PrintOneDocument {
  static constexpr auto code = RequestCode::printDocument;
  Register number;
  std::int16_t document;
  AnyRecord record;
  bool printed = false;

  void body(auto &wire) {
    wire.registerNumber(number);
    wire(document, RecordIn{number, record});
  }
  void reply(auto &wire) { wire(printed); }
  bool allowed() { return MayPrint(document); }
  void serve() { printed = PrintDocument(document, number, record.as(number)); }
};

} // namespace

void RunListOperation(int action, Register number, std::span<const Recid> ids) {
  if (!HasRightToAction(action, number, ids)) return;
  const OwnBreak own;
  const DocumentBatch batch; // prints all documents of this call together
  if (!IsClient() || PrintsOnly(FindRecordAction(action, number))) return RunActionOnList(action, number, ids);
  ActionOnList request{number, static_cast<std::int16_t>(action), {ids.begin(), ids.end()}};
  if (!PrintsAfterwards(action)) return AskForAction(request);
  ApprovalToPrint approval{request};
  AskForAction(approval);
  FollowAction(action, number, approval.approved);
}

std::span<const Request> ActionRequests() {
  static constexpr Request requests[] = {RequestOf<ActionOnList>, RequestOf<ApprovalToPrint>,
                                         RequestOf<PrintOneDocument>};
  return requests;
}
