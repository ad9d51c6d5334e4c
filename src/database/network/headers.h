// The headers of messages between client and server. Each begins with two bytes for the byte order of its numbers, and
// the length of the message.
#pragma once

#include "database/network/codec.h"
#include "database/network/transport.h"

enum class RequestCode : std::int16_t {
  acknowledgement = -1, // the client has printed or shown a part of a report; gets no reply
  version = 0,
  readBlock = 1,
  readNth = 2,
  insert = 3,
  exists = 4,
  remove = 5,
  previous = 6,
  next = 7,
  lockAndRead = 8,
  update = 9,
  storeBlock = 10,
  actionOnList = 11,
  report = 12,
  makeNew = 13,
  duplicate = 14,
  login = 15, // connects a workstation; the user logs in with userLogin
  find = 16,
  readNthFromEnd = 18,
  readAndRelease = 19,
  import = 20,
  importUpload = 21,
  exportJob = 22,
  readById = 23,
  listRows = 24,
  logout = 25,
  lockRegister = 26,
  printDocument = 27,
  unlock = 28,
  unlockRegister = 29,
  createFrom = 30,
  maintenance = 31,
  userLogin = 32,
  checkBlock = 33,
  pickList = 34,
  businessCall = 35, // questions about prices, stock and the like: see namespace BusinessCall
  beep = 36,
  findByKey = 37,
  findBackByKey = 38,
  findBack = 39,
  takeSnapshot = 40,
  releaseSnapshot = 41,
  count = 42,
  documentBatch = 43,
  store = 44,
  openUpload = 45,
  writeUpload = 46,
  closeUpload = 47,
  endSession = 48,
  paymentProposal = 52,
  lastBatchJob = 56, // the codes 53 to 56 start batch jobs
  serverInfo = 59,
  // New requests get numbers from 7301 on. A lower one could have another meaning in a program that connects to this
  // server.
  markPrinted = 7301,
  approvalToPrint = 7302,
  layout = 7303,
};

// The questions that can be sent with RequestCode::businessCall.
namespace BusinessCall {
constexpr std::int16_t itemPrice = 1, itemAmounts = 2, shipmentCosts = 3, customerCredit = 4, exchangeRate = 5,
                       userName = 6, percentageRule = 7;
}

// The class decides whether the server can answer the request while it is doing other work (server.h).
enum class RequestClass { fileTransfer, read, write, report, longJob };
RequestClass ClassOfRequest(RequestCode code);
// These requests print, show or write something. The server sends this output in parts (report chunks), and the reply
// at the end.
constexpr bool IsJob(RequestClass kind) { return kind == RequestClass::report || kind == RequestClass::longJob; }

struct RequestHeader {
  std::int32_t session = 0;
  RequestCode code = RequestCode::version;
  std::int16_t company = 0;
};

enum class ReplyKind : std::int16_t { reply = 0, reportChunk = 1 };

// Every reply begins with these items. More items follow only if `result` is `served`.
struct ReplyStatus {
  enum Result : std::int16_t { served = 0, busy = 1, noSession = 3 };
  static constexpr std::int16_t noMessage = -1;

  std::int16_t result = served;
  std::int16_t message = noMessage; // number of a message for the user, and the text to add to it
  str255 text;

  void items(auto &wire) {
    std::int16_t list = -1;
    wire(result, message, text, list);
  }
};

extern const Framing RequestFraming, ReplyFraming;

// These functions return a message with its header, in the byte order of `body`.
std::string RequestMessage(const RequestHeader &header, const MessageWriter &body);
std::string ReplyMessage(ReplyStatus status, const MessageWriter &body);
std::string ChunkMessage(const MessageWriter &body);

// These functions read a message that has arrived. The last two fill in the header or the kind, and return the content.
bool IsForeignMessage(std::string_view message);
std::string_view ReadRequestHeader(std::string_view message, RequestHeader &header);
std::string_view ReadReplyHeader(std::string_view message, ReplyKind &kind);
