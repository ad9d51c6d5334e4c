// Record actions in a client: the server runs them, and sends back what they write. Documents it prints by itself.
#include "database/network/needs.h"
#include "ledger/door.h"
#include "ledger/records/actions.h"
#include "output/documents.h"
#include "output/needs.h"
#include "output/remoteruns.h"
#include "windows/needs.h"

#include <algorithm>

namespace {

// Or opens a window.
bool PrintsOnly(int action) {
  using namespace RecordActions;
  constexpr int printing[] = {reportItem,
                              reportOrder,
                              reportInvoice,
                              reportCustomer,
                              beginActivity,
                              printProduction,
                              printContract,
                              listSimulation,
                              printInvoice,
                              listTransaction,
                              printOrder,
                              printShipment,
                              printInvoiceAgain,
                              printQuotation,
                              printOrder2,
                              printSupplierPayment,
                              printPurchaseOrder,
                              printTimeSheet,
                              printGoodsReceipt,
                              printCashIn,
                              printCashOut,
                              printWorkOrder,
                              printPersonPayment};
  return std::ranges::find(printing, action) != std::end(printing);
}

struct ActionOnList {
  static constexpr auto code = RequestCode::actionOnList;
  Register number;
  std::int16_t action;
  std::vector<Recid> ids;

  void body(auto &wire) {
    auto bytes = static_cast<std::int32_t>(ids.size() * sizeof(Recid));
    wire.registerNumber(number);
    wire(action, bytes);
    wire.require(bytes >= 0 && bytes <= LargestMessage);
    if (!wire.failed()) ids.resize(bytes / sizeof(Recid));
    for (Recid &id : ids) wire(id);
  }
  bool allowed() { return MayChangeRegister(number); }
  void serve() { RunActionOnList(action, number, ids); }
};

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
  bool allowed() { return MayRunDocument(document); }
  void serve() { printed = PrintDocument(document, number, record.as(number)); }
};

} // namespace

void RunListOperation(int action, Register number, std::span<const Recid> ids) {
  const DocumentBatch batch; // of what the action prints, or has printed after it
  if (!IsClient() || PrintsOnly(action)) return RunActionOnList(action, number, ids);
  ActionOnList request{number, static_cast<std::int16_t>(action), {ids.begin(), ids.end()}};
  const RunAtServer run;
  AskServer(request);
}

std::span<const Request> ActionRequests() {
  static constexpr Request requests[] = {RequestOf<ActionOnList>, RequestOf<PrintOneDocument>};
  return requests;
}
