#include "database/network/transport.h"

#include "core/services.h"
#include "core/strangers.h"
#include "database/network/logins.h"
#include "database/records/needs.h"

#include <algorithm>
#include <map>

namespace {

// How many bytes are read from a connection before the other connections are served.
constexpr std::size_t PieceSize = 10000;
// If more bytes than this wait to be sent to a client, the server reads no more requests from it.
constexpr std::size_t LongQueue = 1 << 20;
constexpr int LookForTurn = 50; // milliseconds until a login that has to wait is tried again

// Empties a buffer. If it is large, also frees its memory.
void Empty(std::string &buffer) {
  buffer.clear();
  if (buffer.capacity() > 4 * PieceSize) buffer.shrink_to_fit();
}

} // namespace

class Transport {
public:
  std::map<desk::SocketId, MakeConnection> listeners;
  std::map<desk::SocketId, std::shared_ptr<Connection>> connections;

  void open(const std::shared_ptr<Connection> &connection, desk::SocketId socket, desk::SocketId listener) {
    connection->socket_ = socket;
    connection->listener_ = listener;
    connection->peerAddress_ = desktop->network.peerAddress(socket); // empty if the connection has ended already
    connections[socket] = connection;
    connection->opened();
  }

  void handle(const desk::SocketEvent &event) {
    if (event.news == desk::SocketNews::arrived) return accept(event.socket);
    const auto found = connections.find(event.socket);
    if (found == connections.end()) return;
    const std::shared_ptr<Connection> connection = found->second;
    if (event.news == desk::SocketNews::closed) return connection->close();
    if (event.news == desk::SocketNews::writable) {
      connection->flush();
      connection->turnHasCome();
    }
    connection->read();
  }

private:
  // Called before a new connection is accepted. If there are too many, closes one on which no user is logged in.
  void makeRoom(desk::SocketId listener) {
    std::size_t taken = 0;
    std::map<std::string, std::vector<std::shared_ptr<Connection>>> strangers;
    for (const auto &[socket, connection] : connections) {
      if (connection->listener_ != listener) continue;
      taken++;
      if (connection->isStranger()) strangers[connection->peerAddress()].push_back(connection);
    }
    // Closes nothing if there is still room, or if a user is logged in on every connection.
    if (taken < MostConnections || strangers.empty()) return;
    // Closes the oldest connection of the address with the most connections, so that one computer cannot take them all.
    const auto most = std::ranges::max_element(strangers, {}, [](const auto &each) {
      return std::pair(each.second.size(), -std::int64_t{each.second.front()->socket_});
    });
    most->second.front()->close();
  }

  void accept(desk::SocketId listener) {
    const auto make = listeners.find(listener);
    if (make == listeners.end()) return;
    while (const desk::SocketId socket = desktop->network.accept(listener)) {
      makeRoom(listener);
      open(make->second(), socket, listener);
    }
  }
};

static Transport transport;

// ---- receiving ----------------------------------------------------------------------------------------------------------

void Connection::read() {
  if (answers_) return void(missedNews_ = true);
  receiveWhatHasCome(); // handles the messages that have arrived before, so that the buffer does not grow without limit
  if (!isOpen() || backedUp() || inLine_) return;
  const std::string piece = desktop->network.read(socket_, PieceSize);
  received_ += piece;
  receiveWhatHasCome();
  watchSilence(!piece.empty());
}

void Connection::receiveWhatHasCome() {
  while (received_.size() >= framing_.headSize && !backedUp()) {
    const std::int32_t length = framing_.length(received_);
    if (length < framing_.smallest || length > LargestMessage) return close();
    if (length > LargestFromStranger && isStranger()) return close();
    if (std::cmp_less(received_.size(), length)) return;
    if (waitsToLogIn(std::string_view(received_).substr(0, length))) return;
    // Copies the message, because `received_` can change while the message is handled.
    const std::string message = received_.substr(0, length);
    received_.erase(0, length);
    if (received_.empty()) Empty(received_);
    const bool isLogin = checksPassword(message);
    const long begin = desktop->machine.milliseconds();
    answers_ = answersInOrder();
    receive(message);
    answers_ = false;
    if (std::exchange(missedNews_, false)) askForTurn();
    if (isLogin) NoteLogin(peerAddress_, desktop->machine.milliseconds() - begin, isStranger());
  }
}

bool Connection::waitsToLogIn(std::string_view message) {
  // While a login waits in the queue, the time limit for silent clients does not run.
  if (inLine_) silentUntil_ = desktop->machine.milliseconds() + LongestSilence;
  inLine_ = checksPassword(message) && !IsTurnToLogIn(*this);
  if (inLine_) desktop->network.remind(socket_, LookForTurn);
  return inLine_;
}

// Closes a connection if the other program sends half a message and then nothing more. Only a server does this: a
// client goes on waiting for its server.
void Connection::watchSilence(bool heard) {
  if (!listener_ || received_.empty() || backedUp() || inLine_) return;
  const long now = desktop->machine.milliseconds();
  if (heard) silentUntil_ = now + LongestSilence;
  if (now >= silentUntil_)
    close();
  else
    desktop->network.remind(socket_, static_cast<int>(silentUntil_ - now));
}

// ---- sending ------------------------------------------------------------------------------------------------------------

void Connection::askForTurn() { desktop->loop.post(desk::SocketEvent{socket_, desk::SocketNews::writable}); }

bool Connection::backedUp() const { return listener_ && unsent_.size() > LongQueue; }

bool Connection::send(std::string_view message) {
  if (!isOpen()) return false;
  const bool waitsForRoom = !unsent_.empty();
  unsent_ += message;
  const auto self = shared_from_this();
  if (!waitsForRoom) flush();
  return isOpen();
}

void Connection::flush() {
  if (unsent_.empty()) return;
  const long taken = desktop->network.write(socket_, std::string_view(unsent_).substr(sentOfQueue_));
  if (taken < 0) return close();
  sentOfQueue_ += taken;
  if (sentOfQueue_ < unsent_.size()) return;
  Empty(unsent_);
  sentOfQueue_ = 0;
  // A client that sends only half a message is disconnected after some time. But this client could not send the rest,
  // as the server had stopped reading. So its time begins again.
  if (!received_.empty()) silentUntil_ = desktop->machine.milliseconds() + LongestSilence;
}

// ---- opening and closing ------------------------------------------------------------------------------------------------

void Connection::close() {
  if (!isOpen()) return;
  const auto self = shared_from_this();
  desktop->network.close(socket_);
  transport.connections.erase(std::exchange(socket_, 0));
  Empty(received_);
  Empty(unsent_);
  closed();
}

std::string Connection::ownAddress() const { return desktop->network.localAddress(socket_); }

bool Connection::fromThisMachine() const {
  const std::string peer = peerAddress();
  return peer.starts_with("127.") || (!peer.empty() && peer == ownAddress());
}

int Listen(int port, MakeConnection make) {
  std::string error;
  const desk::SocketId listener = desktop->network.listen(port, error);
  if (!listener) return M4ErrorLogged(error), 0;
  transport.listeners[listener] = std::move(make);
  return desktop->network.port(listener);
}

bool IsListening() { return !transport.listeners.empty(); }

bool Connect(std::string_view host, int port, const std::shared_ptr<Connection> &connection) {
  std::string error;
  const desk::SocketId socket = desktop->network.connect(host, port, error);
  if (!socket) return M4ErrorLogged(error), false;
  transport.open(connection, socket, 0);
  return true;
}

void HandleSocketEvent(const desk::SocketEvent &event) { transport.handle(event); }

void CloseAllSockets() {
  for (const auto &[listener, make] : std::exchange(transport.listeners, {})) desktop->network.close(listener);
  DropClients();
  ForgetRefusedLogins();
  EndLogOfStrangers();
}

void DropClients() {
  while (!transport.connections.empty()) transport.connections.begin()->second->close();
}
