#include "database/network/textport.h"

#include "core/services.h"
#include "database/engine/engine.h"
#include "database/network/server.h"
#include "database/records/database.h"
#include "texts/Log.h"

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
    session_ = {.work = {.id = NewSessionId(), .served = true, .sameMachine = fromThisMachine()}, .connection = this};
    sessions.push_back(&session_);
    log(texts::Log::CommandPortOpened, peerAddress());
  }

  bool isStranger() const override { return !session_.loggedIn; }
  bool checksPassword(std::string_view message) const override { return commands_.isLogin(message.substr(LengthSize)); }

  void receive(std::string_view message) override {
    if (!DatabaseIsOpen()) return close();
    const bool busy = IsServerBusyFor(RequestClass::longJob);
    std::string reply;
    ServedRequest(session_.work, RequestClass::longJob).run([&] {
      reply = commands_.answer(session_, message.substr(LengthSize), busy);
    });
    send(Framed(reply));
  }

  void closed() override {
    std::erase(sessions, &session_);
    commands_.end(session_);
    log(texts::Log::CommandPortClosed, {});
  }

  void log(int event, std::string_view detail) {
    const ServeSession inHisName(session_.work);
    M4Log(event, detail);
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
