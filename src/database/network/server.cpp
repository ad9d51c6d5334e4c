#include "database/network/server.h"

#include "blocks/CompanyBlock.h"
#include "blocks/FormatsBlock.h"
#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/network/layouts.h"
#include "database/network/needs.h"
#include "database/network/requests.h"
#include "database/network/textport.h"
#include "database/network/upload.h"
#include "database/network/workstation.h"
#include "database/records/database.h"
#include "texts/Sharing.h"

#include <algorithm>

// Class of the request that is being served. A report can be interrupted to serve a short request: then this is the
// class of the short request.
static std::optional<RequestClass> runningClass;

// Changes that arrive together wait for the disk together, which saves time. Until they are on the disk, all replies
// are kept here: a client must not be told of a change that a power failure could still undo.
static std::vector<std::pair<std::shared_ptr<Connection>, std::string>> heldReplies;

static void SendHeldReplies() {
  const bool kept = D4SyncCommits();
  for (const auto &[connection, reply] : std::exchange(heldReplies, {}))
    kept ? void(connection->send(reply)) : connection->close();
}

static bool IsShort(RequestClass kind) { return kind == RequestClass::read || kind == RequestClass::write; }

static std::optional<RequestClass> WorkUnderWay() { return runningClass ? runningClass : ClassOfOwnJob(); }

bool IsServerBusyFor(RequestClass kind) {
  if (kind == RequestClass::read) return false;
  const auto work = WorkUnderWay();
  return HoldIsOpen() || (work && !(kind == RequestClass::write && work == RequestClass::report));
}

bool IsServingJob() { return runningClass && IsJob(*runningClass); }

ServedRequest::ServedRequest(Session &session, RequestClass kind, DVP *view)
    : session_(session), classBefore_(std::exchange(runningClass, kind)),
      reply_([this](int number, std::string_view text) {
        status.message = static_cast<std::int16_t>(number);
        status.text = text;
      }),
      positionBefore_(std::exchange(errorPosition, {})), viewBefore_(D4SelectView(view)) {
  if (!IsShort(kind)) SendHeldReplies();
  if (kind != RequestClass::read) M4SetToday(); // a server may run for many days
}

ServedRequest::~ServedRequest() {
  D4SelectView(viewBefore_);
  errorPosition = positionBefore_;
  runningClass = classBefore_;
}

void ServedRequest::run(const std::function<void()> &work) const {
  if (aroundRequest)
    aroundRequest(work);
  else
    work();
  if (runningClass != RequestClass::read) GiveUpOldSnapshots();
}

void DropSessions(const std::function<bool(const Session &)> &unwanted) {
  std::vector<std::shared_ptr<Connection>> connections; // a copy, as close() changes the lists of sessions
  for (const SessionPointer &session : AllSessions())
    if (unwanted(session->work)) connections.push_back(session->connection);
  for (const TextSession *session : AllTextSessions())
    if (unwanted(session->work)) connections.push_back(session->connection->shared_from_this());
  for (const auto &connection : connections) connection->close();
}

namespace {

// Whether a client may send this request before its user has logged in. The login window only needs the company's name,
// its date formats and a few questions about the server.
bool IsServedBeforeUserLogin(RequestCode code, MessageReader body) {
  using enum RequestCode;
  BlockNumber settings = 0;
  if (code == readBlock) body(settings);
  return code == version || code == logout || code == userLogin || code == serverInfo ||
         settings == CompanyBlock::number || settings == FormatsBlock::number;
}

// Further reasons why a request has to wait. The general ones are in IsServerBusyFor.
bool MustWait(RequestCode code, const ClientSession *session) {
  // Storing settings has to wait while a report runs: the report must not see the change.
  if (code == RequestCode::storeBlock) return WorkUnderWay().has_value();
  if (code == RequestCode::openUpload) return IsUploadOfOtherUnderWay(session ? session->work.id : 0);
  // Inside a database transaction, all functions read the newest state. So snapshots can be neither taken nor read.
  return HoldIsOpen() && (code == RequestCode::takeSnapshot || (session && session->snapshot));
}

// Selects which state of the database a request reads:
//   a report               a snapshot that is made for it
//   other reading request  the snapshot of its client, if there is one
//   any other request      the newest state
class ViewOfRequest {
public:
  ViewOfRequest(const ClientSession &session, RequestCode code, RequestClass kind)
      : own_(kind == RequestClass::report ? D4LockServerView() : nullptr),
        view_(kind == RequestClass::read && code != RequestCode::userLogin ? session.snapshot : own_) {}
  ~ViewOfRequest() {
    if (own_) D4ReleaseServerView(own_);
  }
  ViewOfRequest(const ViewOfRequest &) = delete;

  DVP *get() const { return view_; }

private:
  DVP *own_, *view_;
};

class WorkstationConnection : public Connection {
public:
  WorkstationConnection() : Connection(RequestFraming) {}

private:
  void receive(std::string_view message) override {
    RequestHeader header;
    const std::string_view body = ReadRequestHeader(message, header);
    // The login has the byte order of the client's machine, all later messages that of the database file.
    const bool foreign = header.code == RequestCode::login ? IsForeignMessage(message) : foreignFile;
    MessageReader items(body, foreign);
    if (!DatabaseIsOpen() || !serve(header, items)) close();
  }

  bool isStranger() const override {
    const SessionPointer session = FindSession(sessionId_);
    return !session || !session->userAccepted;
  }

  // True for a login with a password. Every client first sends a login without name and password, to learn whether the
  // company has users. For that one, the function returns false.
  bool checksPassword(std::string_view message) const override {
    RequestHeader header;
    MessageReader body(ReadRequestHeader(message, header), foreignFile);
    if (header.code != RequestCode::userLogin) return false;
    str255 name, password;
    body(name, password);
    return body.readWhole() && !(name.empty() && password.empty());
  }

  void turnHasCome() override { SendHeldReplies(); }

  void answer(std::string reply) {
    // A closed connection gets no turn. If it came first in `heldReplies`, all replies there would keep waiting.
    if (!isOpen()) return;
    if (heldReplies.empty() && !D4HasUnsyncedCommits()) return void(send(reply));
    // Holds the reply until all changes are on the disk.
    if (heldReplies.empty()) askForTurn();
    heldReplies.emplace_back(shared_from_this(), std::move(reply));
  }

  void closed() override {
    // Replies to all clients are collected in `heldReplies`, until one of the connections sends them. That may be this
    // one, so it sends them before it ends.
    SendHeldReplies();
    if (!sessionId_) return;
    // If a report of this client is running, stops it. An import or another job that changes records goes on to its
    // end.
    if (isServed() && runningClass == RequestClass::report) userBreak = true;
    EndSession(sessionId_);
  }

  // Answers a request. Returns false if the message has an error.
  bool serve(const RequestHeader &header, MessageReader &body) {
    if (header.code == RequestCode::login) return logIn(body, header.company == AsksForLayout);
    const SessionPointer session = header.session == sessionId_ ? FindSession(sessionId_) : nullptr;
    if (header.code == RequestCode::acknowledgement) return !session || acknowledge(*session, body);
    const RequestClass kind = ClassOfRequest(header.code);
    MessageWriter reply(body.foreign());
    ReplyStatus status;
    if (IsServerBusyFor(kind) || MustWait(header.code, session.get())) {
      status.result = ReplyStatus::busy;
    } else if (!session || !(session->userAccepted || IsServedBeforeUserLogin(header.code, body))) {
      status.result = ReplyStatus::noSession;
    } else {
      std::optional<UnsyncedCommits> together;
      const bool isStore = kind == RequestClass::write && header.code < RequestCode::paymentProposal;
      if (isStore && !runningClass) together.emplace();
      const ViewOfRequest view(*session, header.code, kind);
      ServedRequest request(session->work, kind, view.get());
      bool sound = false;
      request.run([&] { sound = ServeRequest(header.code, body, reply); });
      if (!sound) return false;
      if (std::exchange(session->lostSnapshot, false)) ShowErrorMessage(texts::Sharing::SnapshotGivenUp);
      if (request.status.message == ReplyStatus::noMessage && std::exchange(session->hasNamesake, false))
        ShowErrorMessage(texts::Sharing::SameWorkstation, session->name);
      status = request.status;
    }
    if (IsJob(kind) && status.result == ReplyStatus::served)
      session->outbox.addReply(ReplyMessage(status, reply));
    else
      answer(ReplyMessage(status, reply));
    return true;
  }

  bool logIn(MessageReader &body, bool asksForLayout) {
    WorkstationLogin login;
    login.body(body);
    if (!body.readWhole()) return false;
    if (sessionId_) EndSession(sessionId_);
    const SessionPointer session = BeginSession(shared_from_this(), login.name, login.platformCode);
    sessionId_ = session ? session->work.id : 0;
    MessageWriter reply(body.foreign());
    if (session) {
      login.databaseCode = foreignFile ? ForeignPlatformCode : OwnPlatformCode;
      login.session = sessionId_;
      login.country = GetCountryCode();
      if (asksForLayout) login.layout = OwnLayout();
      login.reply(reply);
    }
    ReplyStatus status;
    if (!session) status = {.result = ReplyStatus::noSession, .message = texts::Sharing::ServerFull};
    // If the server is full, logs this only for the first client that is refused.
    static bool wasFull = false;
    if (!std::exchange(wasFull, !session) && !session) M4Log(texts::Sharing::ServerFull, peerAddress());
    answer(ReplyMessage(status, reply));
    RefreshServerInfo();
    return true;
  }

  bool acknowledge(ClientSession &session, MessageReader &body) {
    bool brokeOff = false;
    body(brokeOff);
    session.outbox.acknowledge(brokeOff);
    if (brokeOff && isServed() && IsServingJob()) userBreak = true;
    return body.readWhole();
  }

  bool isServed() const { return CurrentSession().id == sessionId_; }

  std::int32_t sessionId_ = 0; // session of the latest login on this connection
};

} // namespace

int ListenServerPort(int port) {
  const int taken = Listen(port, [] { return std::make_shared<WorkstationConnection>(); });
  if (!taken) M4ErrorLogged("Unable to bind socket");
  return taken;
}
