/*
 * Passes bytes between pairs of sockets in one map, where each end names its partner by id. An
 * operation on one end changes the partner's record and then reports the news: a socket of the
 * program gets an event in the loop's queue, a socket of the test gets a direct call. The loop has
 * to ask `due` about an event before handing it out, as this also permits the next `readable`
 * event for that socket.
 */
#include "desk/screenless/network.h"

#include "desk/screenless/unexpected.h"

#include <algorithm>

namespace desk {

SimulatedNetwork::Socket *SimulatedNetwork::find(SocketId id) {
  const auto found = sockets_.find(id);
  return found == sockets_.end() ? nullptr : &found->second;
}

SimulatedNetwork::Socket *SimulatedNetwork::listener(int port, SocketId &id) {
  for (auto &[number, socket] : sockets_)
    if (socket.listens && socket.port == port) {
      id = number;
      return &socket;
    }
  return nullptr;
}

void SimulatedNetwork::tell(SocketId id, Socket &socket, SocketNews news) {
  if (socket.test) return socket.test();
  // One queued `readable` event is enough for any amount of data, so further ones are dropped
  // until `due` clears the flag.
  if (news == SocketNews::readable && std::exchange(socket.toldReadable, true)) return;
  loop_.post(SocketEvent{id, news, socket.port});
}

void SimulatedNetwork::remindNow() {
  for (const SocketId id : std::exchange(reminders_, {}))
    if (Socket *socket = find(id)) tell(id, *socket, SocketNews::readable);
}

bool SimulatedNetwork::due(const SocketEvent &event) {
  Socket *socket = find(event.socket);
  if (socket && event.news == SocketNews::readable) socket->toldReadable = false;
  return socket != nullptr;
}

SocketId SimulatedNetwork::listen(int port, std::string &error) {
  SocketId id = 0;
  // Port 0 asks for a free port: if 49152 is taken and 49153 is not, the loop stops with 49153.
  for (int free = 49152; port == 0; free++)
    if (!listener(free, id)) port = free;
  if (listener(port, id)) {
    error = "Socket bind error 98";
    return 0;
  }
  sockets_[++last_] = {.port = port, .listens = true};
  return last_;
}

int SimulatedNetwork::port(SocketId id) {
  const Socket *socket = find(id);
  return socket ? socket->port : 0;
}

SocketId SimulatedNetwork::connect(Bytes, int port, std::string &error) {
  SocketId called = 0;
  Socket *there = listener(port, called);
  if (!there) {
    error = "Unable to connect to server: 111";
    return 0;
  }
  // With the listener as socket 1, the two ends become 2 and 3. The pointer `there` stays valid,
  // as inserting into a std::map moves no elements.
  const SocketId ours = ++last_, theirs = ++last_;
  sockets_[ours] = {.other = theirs};
  sockets_[theirs] = {.port = port, .other = ours};
  there->callers.push_back(theirs);
  tell(called, *there, SocketNews::arrived);
  return ours;
}

SocketId SimulatedNetwork::accept(SocketId id) {
  Socket *socket = find(id);
  if (!socket || socket->callers.empty()) return 0;
  const SocketId caller = socket->callers.front();
  socket->callers.pop_front();
  return caller;
}

std::string SimulatedNetwork::read(SocketId id, std::size_t atMost) {
  Socket *socket = find(id);
  if (!socket) return {};
  const std::string data = socket->arrived.substr(0, atMost);
  socket->arrived.erase(0, data.size());
  // Without another event, the program would not learn of the rest that it left unread.
  if (!socket->arrived.empty() && !socket->test) tell(id, *socket, SocketNews::readable);
  Socket *other = find(socket->other);
  if (other && !data.empty() && std::exchange(other->full, false))
    tell(socket->other, *other, SocketNews::writable);
  else if (!other && !data.empty() && socket->arrived.empty())
    tell(id, *socket, SocketNews::closed);
  return data;
}

long SimulatedNetwork::write(SocketId id, Bytes data) {
  Socket *socket = find(id);
  Socket *other = socket ? find(socket->other) : nullptr;
  if (!other) return -1;
  // The inner minimum keeps the unsigned subtraction from wrapping if `capacity` was lowered
  // meanwhile. With 8192 allowed, 8000 unread and 500 offered, 192 bytes are taken.
  const std::size_t taken = std::min(data.size(), capacity - std::min(capacity, other->arrived.size()));
  other->arrived += data.substr(0, taken);
  // Set before tell(), as a test may read inside that call, and read() needs this flag to report
  // `writable`.
  socket->full = taken < data.size();
  if (taken > 0) tell(socket->other, *other, SocketNews::readable);
  return static_cast<long>(taken);
}

void SimulatedNetwork::close(SocketId id) {
  const auto found = sockets_.find(id);
  if (found == sockets_.end()) return;
  const Socket socket = std::move(found->second);
  // Erased before anyone is told, so a nested call for the same id finds nothing and returns.
  sockets_.erase(found);
  for (const SocketId caller : socket.callers) close(caller);
  if (Socket *other = find(socket.other)) {
    other->other = 0;
    // If the other end still has data to read, it gets the `closed` event only when it has read all of it.
    if (other->arrived.empty() || other->test) tell(socket.other, *other, SocketNews::closed);
  }
}

SimulatedPeer::SimulatedPeer(SimulatedNetwork &network, int port) : network_(network) {
  std::string error;
  socket_ = network.connect("127.0.0.1", port, error);
  if (!socket_) throw UnexpectedInTest("port " + std::to_string(port) + ": " + error);
  network.sockets_[socket_].test = [this] {
    if (onNews) onNews();
  };
}

bool SimulatedPeer::connected() const {
  const SimulatedNetwork::Socket *socket = network_.find(socket_);
  return socket && socket->other != 0;
}

} // namespace desk
