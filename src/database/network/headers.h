// The heads of binary messages: requests and acknowledgements to the server, replies and report chunks to the client.
// Each begins with the mark of its byte order, twice, and with its whole length.
#pragma once

#include "database/network/codec.h"
#include "database/network/transport.h"

enum class RequestCode : std::int16_t {
  acknowledgement = -1, // of a report chunk; it gets no reply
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
  login = 15, // of the workstation; its user logs in by userLogin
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
  businessCall = 35, // its sub-commands are listed below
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
  lastBatchJob = 56, // the batch jobs have the codes from 53 to this one
  serverInfo = 59,
  // These codes are far from the others, so that no other program sends them by chance.
  markPrinted = 7301,
  approvalToPrint = 7302,
  layout = 7303,
};

// The sub-commands of RequestCode::businessCall.
namespace BusinessCall {
constexpr std::int16_t itemPrice = 1, itemAmounts = 2, shipmentCosts = 3, customerCredit = 4, exchangeRate = 5,
                       userName = 6, percentageRule = 7;
}

// The class of a request decides whether it can be served while other work is going on (server.h).
enum class RequestClass { fileTransfer, read, write, report, longJob };
RequestClass ClassOfRequest(RequestCode code);
// A report or long job sends report chunks before its reply. The client carries them out while it waits for the reply.
constexpr bool IsJob(RequestClass kind) { return kind == RequestClass::report || kind == RequestClass::longJob; }

struct RequestHeader {
  std::int32_t session = 0;
  RequestCode code = RequestCode::version;
  std::int16_t company = 0; // used only by a login: see AsksForLayout in layouts.h
};

enum class ReplyKind : std::int16_t { reply = 0, reportChunk = 1 };

// The first items of every reply. Only replies with the result `served` have more items.
struct ReplyStatus {
  enum Result : std::int16_t { served = 0, busy = 1, noSession = 3 };
  static constexpr std::int16_t noMessage = -1;

  std::int16_t result = served;
  std::int16_t message = noMessage; // the last message that the request has shown to its user
  str255 text;

  void items(auto &wire) {
    std::int16_t list = -1;
    wire(result, message, text, list);
  }
};

extern const Framing RequestFraming, ReplyFraming;

// These return whole messages. The header gets the byte order of the body.
std::string RequestMessage(const RequestHeader &header, const MessageWriter &body);
std::string ReplyMessage(ReplyStatus status, const MessageWriter &body);
std::string ChunkMessage(const MessageWriter &body);

// For a whole message that has arrived. The last two read its header and return its body.
bool IsForeignMessage(std::string_view message);
std::string_view ReadRequestHeader(std::string_view message, RequestHeader &header);
std::string_view ReadReplyHeader(std::string_view message, ReplyKind &kind);
