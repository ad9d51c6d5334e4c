#include "database/network/client.h"

#include "core/drawing.h"
#include "core/services.h"
#include "database/engine/engine.h"
#include "database/network/layouts.h"
#include "database/network/needs.h"
#include "database/network/requests.h"
#include "database/network/workstation.h"
#include "database/records/database.h"
#include "database/records/route.h"
#include "definitions/codedtexts.h"
#include "definitions/needs.h"
#include "messages/Program.h"
#include "texts/Program.h"
#include "texts/Sharing.h"

#include <algorithm>
#include <ranges>

namespace {

// In milliseconds.
constexpr int UnnoticedWait =
    1000; // if a reply takes longer than this, windows ignore the user's clicks until it has come
constexpr int BusyPause = 1000, BusyNotice = 3000; // when to ask a busy server again, and when to show that it is busy
constexpr int EscapeInterval = 50;

// A request that has been sent.
struct Asked {
  RequestCode code;
  std::string reply; // the whole message; empty until the reply has come
  bool goesAlong = false;
};

struct Companion {
  RequestCode code;
  std::function<void(MessageWriter &)> body;
  std::function<void(MessageReader &)> reply;
};
// Small questions to the server that are sent together with the next request, to save time.
std::vector<Companion> companions;

class ServerConnection : public Connection {
public:
  ServerConnection() : Connection(ReplyFraming) {}

  std::int32_t session = 0;
  bool foreign = false; // the server's computer has another byte order
  bool inUse = false;   // true after the login: from then on, the program quits if the connection ends
  bool isSilent = false;
  int refusal = 0; // number of the message that says why the server refuses a login

  // Sends a request and waits for the reply. Returns the whole reply message, or an empty text if the connection has
  // ended.
  std::string exchange(RequestCode code, const std::string &message) {
    // Before the next request is sent, waits for the replies that are still missing. But it does not wait for a report
    // that is being printed: the reply to that comes at the end, and printing needs further requests.
    while (!waiting_.empty() && waiting_.back()->goesAlong) await(*waiting_.back());
    if (!waiting_.empty() && (replays_ == 0 || ClassOfRequest(waiting_.back()->code) == RequestClass::read))
      await(*waiting_.back());
    // If output of an earlier job is still waiting, prints it first: this job will send output, too.
    if (IsJob(ClassOfRequest(code))) replayWaitingChunk();
    // Counts the requests that may change records. If this number has changed, a loop over records searches for its
    // position again.
    if (ClassOfRequest(code) != RequestClass::read) storeCount++;
    Asked asked{code};
    waiting_.push_back(&asked);
    const auto along =
        ClassOfRequest(code) == RequestClass::read ? std::exchange(companions, {}) : std::vector<Companion>();
    std::vector<Asked> askedAlong;
    for (const Companion &each : along) askedAlong.push_back({each.code, {}, true});
    // `waiting_` is a stack: the request that is answered first must be on top.
    for (Asked &each : askedAlong | std::views::reverse) waiting_.push_back(&each);
    if (send(requestsOf(along) + message)) await(asked);
    std::erase_if(waiting_, [&](const Asked *each) {
      return each == &asked || std::ranges::any_of(askedAlong, [&](const Asked &other) { return each == &other; });
    });
    if (asked.reply.empty()) return close(), std::string(); // no reply: the connection has ended, and the program quits
    for (std::size_t i = 0; i < along.size(); i++) takeReply(askedAlong[i].reply, along[i]);
    return std::move(asked.reply);
  }

  std::string requestsOf(const std::vector<Companion> &along) const {
    std::string messages;
    for (const Companion &each : along) {
      MessageWriter body(foreign);
      each.body(body);
      messages += RequestMessage({session, each.code, compnr}, body);
    }
    return messages;
  }

  // Handles the reply to a question that was asked in advance. If the server was busy, the question is asked again when
  // the answer is needed.
  static void takeReply(const std::string &message, const Companion &companion) {
    ReplyKind kind;
    MessageReader items(ReadReplyHeader(message, kind), IsForeignMessage(message));
    ReplyStatus status;
    status.items(items);
    if (status.result == ReplyStatus::served && !items.failed()) companion.reply(items);
  }

  void replayWaitingChunk() {
    if (chunk_.empty() || replays_ > 0) return;
    const std::string message = std::exchange(chunk_, {});
    ReplyKind kind;
    MessageReader chunk(ReadReplyHeader(message, kind), IsForeignMessage(message));
    replays_++;
    const bool brokeOff = replayChunk && replayChunk(chunk);
    replays_--;
    chunk.failed() ? close() : acknowledge(brokeOff);
  }

private:
  void await(const Asked &asked) {
    receiveWhatHasCome();
    const auto over = [&] { return !asked.reply.empty() || !isOpen(); };
    if (IsJob(ClassOfRequest(asked.code))) watchForEscape(over);
    if (desktop->loop.waitForSockets(over, UnnoticedWait)) return;
    if (!desktop->loop.wait(over, BusyNotice - UnnoticedWait) && !over() && !IsQuitting()) awaitSilentServer(over);
  }

  void awaitSilentServer(const std::function<bool()> &over) {
    const bool before = std::exchange(isSilent, true);
    ShowProgressText(GetLangText(texts::Sharing::ServerDoesNotAnswer));
    desktop->loop.wait(over, 0);
    isSilent = before;
    CloseProgressWindow();
  }

  // Waits for a job at the server. If the user presses Esc, tells the server at once. Otherwise the server would only
  // learn it when it sends the next output, and some jobs send none for a long time.
  void watchForEscape(const std::function<bool()> &over) {
    const long start = desktop->machine.milliseconds();
    bool told = false;
    while (!desktop->loop.wait(over, EscapeInterval) && !IsQuitting()) {
      if (PollUserBreak() && !over()) {
        acknowledge(true);
        break;
      }
      if (!told && desktop->machine.milliseconds() - start > BusyNotice) {
        told = true;
        ShowProgressText(GetLangText(texts::Sharing::ServerIsWorking));
      }
    }
    if (told) CloseProgressWindow();
  }

  void receive(std::string_view message) override {
    ReplyKind kind;
    ReadReplyHeader(message, kind);
    if (kind == ReplyKind::reportChunk) return receiveChunk(message);
    if (kind != ReplyKind::reply || waiting_.empty()) return close();
    waiting_.back()->reply = message;
    waiting_.pop_back();
  }

  void receiveChunk(std::string_view message) {
    // The server must not send another part of a report before this client has acknowledged the last one.
    if (replays_ > 0 || !chunk_.empty()) return close();
    chunk_ = message;
    if (!waiting_.empty() && IsJob(ClassOfRequest(waiting_.back()->code))) replayWaitingChunk();
  }

  void acknowledge(bool brokeOff) {
    MessageWriter body(foreign);
    body(brokeOff);
    send(RequestMessage({session, RequestCode::acknowledgement, compnr}, body));
  }

  void closed() override {
    if (!inUse || IsQuitting()) return;
    ShowLangMessage(msg::ConnectionLost);
    QuitProgram();
  }

  // Requests that have no reply yet. The last one is answered first: a report gets its reply only at its end, and the
  // client sends other requests meanwhile.
  std::vector<Asked *> waiting_;
  std::string chunk_; // a part of a report that has arrived, but is not printed or shown yet
  // 1 while a part of a report is replayed, which means printed or shown at this workstation. Otherwise 0.
  int replays_ = 0;
};

std::string serverHost = "127.0.0.1";
int serverPort = 0;
std::shared_ptr<ServerConnection> server;

class RequestUnderWay {
public:
  RequestUnderWay() { requestsUnderWay++; }
  ~RequestUnderWay() { requestsUnderWay--; }

private:
  // While the program waits, it may draw in other windows. At the end, this selects the earlier window again.
  DrawOn port_{M4GetPort()};
};

// Sends the request, again and again while the server is busy, and returns the content of the reply. If the connection
// has ended, failed() of the result is true.
MessageReader RoundTrip(ServerConnection &connection, RequestCode code, const MessageWriter &body, std::string &reply,
                        ReplyStatus &status) {
  const RequestUnderWay underWay;
  const std::int16_t company = code == RequestCode::login ? AsksForLayout : compnr;
  const std::string request = RequestMessage({connection.session, code, company}, body);
  const long start = desktop->machine.milliseconds();
  for (bool told = false;; M4WaitTicks(BusyPause)) {
    reply = connection.exchange(code, request);
    ReplyKind kind;
    MessageReader items(reply.empty() ? "" : ReadReplyHeader(reply, kind), IsForeignMessage(reply));
    status.items(items);
    const bool givenUp = status.result == ReplyStatus::busy && IsJob(ClassOfRequest(code)) && PollUserBreak();
    if (items.failed() || status.result != ReplyStatus::busy || givenUp) {
      if (told) CloseProgressWindow();
      return items;
    }
    told = desktop->machine.milliseconds() - start > BusyNotice;
    if (told) ShowProgressText(GetLangText(texts::Program::ServerBusyPleaseWait));
  }
}

} // namespace

bool SendRequest(RequestCode code, const std::function<void(MessageWriter &)> &body,
                 const std::function<void(MessageReader &)> &reply) {
  if (!IsConnected()) return false;
  const auto connection = server;
  MessageWriter request(connection->foreign);
  body(request);
  if (request.failed() || std::cmp_greater(request.bytes().size(), LargestMessage - RequestFraming.smallest)) {
    if (!WasRefused()) M4ErrorLogged("Request " + std::to_string(static_cast<int>(code)) + " cannot be sent");
    return false;
  }
  std::string message;
  ReplyStatus status;
  MessageReader items = RoundTrip(*connection, code, request, message, status);
  // The server was busy, and the user has pressed Esc.
  if (status.result == ReplyStatus::busy && !items.failed()) return false;
  if (status.result == ReplyStatus::noSession && status.message != ReplyStatus::noMessage)
    connection->refusal = status.message;
  items.require(status.result == ReplyStatus::served);
  if (!items.failed()) reply(items);
  if (items.failed()) return connection->close(), false;
  if (status.message != ReplyStatus::noMessage)
    ShowErrorMessage(status.message, ExpandCodedText(status.text, items.foreign()));
  return true;
}

// ---- the session --------------------------------------------------------------------------------------------------------

void SendAlong(RequestCode code, std::function<void(MessageWriter &)> body,
               std::function<void(MessageReader &)> reply) {
  companions.push_back({code, std::move(body), std::move(reply)});
}

void SetServerAddress(std::string_view host, int port) {
  serverHost = host;
  serverPort = port;
}

bool IsConnected() { return server && server->isOpen(); }
bool IsServerSilent() { return server && server->isSilent; }

void ReplayWaitingChunk() {
  if (const auto connection = server) connection->replayWaitingChunk();
}

static void Disconnect() {
  companions.clear();
  if (const auto connection = std::exchange(server, nullptr)) {
    connection->inUse = false;
    connection->close();
  }
}

bool LoginToServer() {
  Disconnect();
  server = std::make_shared<ServerConnection>();
  WorkstationLogin login{.platformCode = OwnPlatformCode};
  if (Connect(serverHost, serverPort, server)) login.name = server->ownAddress();
  if (!AskServer(login)) {
    server->refusal ? ShowLangMessage(server->refusal) : ShowErrorMessage(0, "Connection failed");
    return false;
  }
  if (!IsOwnLayout(login.layout)) {
    Disconnect();
    ShowLangMessage(msg::DatabaseOfOtherVersion);
    return false;
  }
  ForgetAnswersOfServer();
  server->session = login.session;
  server->foreign = login.databaseCode != OwnPlatformCode;
  server->inUse = true;
  return true;
}

bool ConnectToServer() {
  if (!LoginToServer()) return false;
  ShowProgressText(GetLangText(texts::Program::OpeningDatabase));
  OpenDatabase({});
  CloseProgressWindow();
  return true;
}

void EndRemoteSession() {
  if (IsConnected() && requestsUnderWay == 0) {
    server->inUse = false;
    WorkstationLogout logout{server->session};
    AskServer(logout);
  }
  Disconnect();
}
