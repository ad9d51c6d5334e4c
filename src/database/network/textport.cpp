#include "database/network/textport.h"

#include "core/services.h"
#include "core/strangers.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/network/server.h"
#include "database/records/database.h"
#include "texts/Log.h"
#include "texts/Sharing.h"

namespace {

constexpr std::int32_t LengthSize = 4;
constexpr std::string_view EndOfReply{"\0\0", 2};

std::int32_t LengthOf(std::string_view head) {
  std::int32_t length = 0;
  MessageReader(head, foreignFile)(length);
  return length;
}

std::string Framed(std::string_view text) {
  MessageWriter message(foreignFile);
  message(static_cast<std::int32_t>(LengthSize + text.size() + EndOfReply.size()));
  message.raw(text);
  message.raw(EndOfReply);
  return message.bytes();
}

std::vector<TextSession *> sessions;

class TextConnection : public Connection {
public:
  explicit TextConnection(TextCommands commands)
      : Connection({LengthSize, LengthSize, LengthOf}), commands_(commands) {}

private:
  void opened() override {
    if (sessions.size() >= MostConnections) {
      M4LogStranger(texts::Sharing::ServerFull, peerAddress());
      return close();
    }
    session_ = {.work = {.id = NewSessionId(), .served = true, .sameMachine = fromThisMachine()}, .connection = this};
    sessions.push_back(&session_);
    log(texts::Log::CommandPortOpened, peerAddress());
  }

  bool isStranger() const override { return !session_.loggedIn; }
  bool checksPassword(std::string_view message) const override { return commands_.isLogin(message.substr(LengthSize)); }

  bool answersInOrder() const override { return true; }

  void receive(std::string_view message) override {
    if (!DatabaseIsOpen()) return close();
    const std::string_view text = message.substr(LengthSize);
    const bool busy = IsServerBusyFor(RequestClass::longJob);
    std::string reply;
    const auto answer = [&] { reply = commands_.answer(session_, text, busy); };
    if (!busy && session_.loggedIn && commands_.isQuestion(text)) {
      // A command that only reads is run like a report: it reads a snapshot, and clients can store records meanwhile.
      const std::unique_ptr<DVP, void (*)(DVP *)> view(D4LockServerView(), D4ReleaseServerView);
      ServedRequest(session_.work, RequestClass::report, view.get()).run(answer);
    } else {
      ServedRequest(session_.work, RequestClass::longJob).run(answer);
    }
    send(Framed(reply));
  }

  void closed() override {
    if (!session_.connection) return; // the server was full and has refused the connection
    if (CurrentSession().id == session_.work.id) userBreak = true;
    std::erase(sessions, &session_);
    commands_.end(session_);
    log(texts::Log::CommandPortClosed, {});
  }

  void log(int event, std::string_view detail) {
    const ServeSession inHisName(session_.work);
    M4LogStranger(event, detail);
  }

  const TextCommands commands_;
  TextSession session_;
};

} // namespace

int ListenEvalPort(int port, TextCommands commands) {
  const int taken = Listen(port, [commands] { return std::make_shared<TextConnection>(commands); });
  if (!taken) M4ErrorLogged("Unable to bind eval socket");
  return taken;
}

std::span<TextSession *const> AllTextSessions() { return sessions; }
