#include "desk/sockets.h"

#include <arpa/inet.h>
#include <cerrno>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/epoll.h>
#include <sys/socket.h>
#include <sys/timerfd.h>
#include <unistd.h>

namespace desk {
namespace {

constexpr int connectLimit = 15000; // milliseconds

unsigned Bit(SocketNews news) { return 1u << static_cast<unsigned>(news); }

void Set(int descriptor, int level, int option, int value = 1) {
  setsockopt(descriptor, level, option, &value, sizeof value);
}

// Sends small messages without delay, and notices within two minutes when the other machine was switched off.
void SetUpConnection(int descriptor) {
  Set(descriptor, IPPROTO_TCP, TCP_NODELAY);
  Set(descriptor, SOL_SOCKET, SO_KEEPALIVE);
  Set(descriptor, IPPROTO_TCP, TCP_KEEPIDLE, 60);
  Set(descriptor, IPPROTO_TCP, TCP_KEEPINTVL, 10);
  Set(descriptor, IPPROTO_TCP, TCP_KEEPCNT, 5);
  Set(descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, 110000); // milliseconds in which sent data has to arrive
}

std::string AddressOf(int descriptor, int (*ask)(int, sockaddr *, socklen_t *)) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  char text[INET_ADDRSTRLEN] = "";
  if (ask(descriptor, reinterpret_cast<sockaddr *>(&address), &size) != 0) return {};
  return inet_ntop(AF_INET, &address.sin_addr, text, sizeof text) ? text : "";
}

int OwnPort(int descriptor) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  getsockname(descriptor, reinterpret_cast<sockaddr *>(&address), &size);
  return ntohs(address.sin_port);
}

// Returns 0 when connected, else the system's error.
int ConnectWithin(int descriptor, const sockaddr_in &address, int milliseconds) {
  if (::connect(descriptor, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0) return 0;
  if (errno != EINPROGRESS) return errno;
  pollfd wait{descriptor, POLLOUT, 0};
  if (poll(&wait, 1, milliseconds) != 1) return ETIMEDOUT;
  int error = 0;
  socklen_t size = sizeof error;
  getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size);
  return error;
}

} // namespace

Sockets::Sockets(Loop &loop) : loop_(loop), epoll_(epoll_create1(EPOLL_CLOEXEC)) {}

Sockets::~Sockets() {
  while (!sockets_.empty()) close(sockets_.begin()->first);
  ::close(epoll_);
}

// ---- news ----------------------------------------------------------------------------------------------------------

// The system reports new data of a connection only once (EPOLLET). It reports a waiting caller again and again, until
// he is accepted.
SocketId Sockets::add(int descriptor, int port, bool listens) {
  const SocketId id = ++last_;
  epoll_event wanted{};
  wanted.events = listens ? EPOLLIN : EPOLLIN | EPOLLOUT | EPOLLRDHUP | EPOLLET;
  wanted.data.u32 = static_cast<std::uint32_t>(id);
  epoll_ctl(epoll_, EPOLL_CTL_ADD, descriptor, &wanted);
  sockets_[id] = {.descriptor = descriptor, .port = port, .listens = listens};
  return id;
}

Sockets::Socket *Sockets::find(SocketId id) {
  const auto found = sockets_.find(id);
  return found == sockets_.end() ? nullptr : &found->second;
}

void Sockets::tell(SocketId id, Socket &socket, SocketNews news) {
  if (socket.waiting & Bit(news)) return;
  socket.waiting |= Bit(news);
  loop_.post(SocketEvent{id, news, socket.port});
}

void Sockets::collect(int milliseconds) {
  epoll_event news[64];
  const int count = epoll_wait(epoll_, news, 64, milliseconds);
  for (int i = 0; i < count; i++) {
    const auto id = static_cast<SocketId>(news[i].data.u32);
    Socket *socket = find(id);
    if (!socket) continue;
    if (socket->listens) {
      tell(id, *socket, SocketNews::arrived);
      continue;
    }
    // If the other end has closed the connection, posts `readable` and not `closed`, as there may be data left to read.
    // When the program has read all of it, read() posts `closed`.
    if (news[i].events & (EPOLLRDHUP | EPOLLHUP | EPOLLERR)) socket->ended = true;
    if (socket->ended || news[i].events & EPOLLIN) tell(id, *socket, SocketNews::readable);
    if (news[i].events & EPOLLOUT && std::exchange(socket->full, false)) tell(id, *socket, SocketNews::writable);
  }
}

bool Sockets::due(const SocketEvent &event) {
  Socket *socket = find(event.socket);
  if (!socket) return false;
  // This event has left the queue, so another one of its kind can be posted. `closed` is posted only once.
  if (event.news != SocketNews::closed) socket->waiting &= ~Bit(event.news);
  return true;
}

// ---- opening and closing -------------------------------------------------------------------------------------------

SocketId Sockets::listen(int port, std::string &error) {
  const int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (descriptor < 0) {
    error = "Unable to allocate socket";
    return 0;
  }
  Set(descriptor, SOL_SOCKET, SO_REUSEADDR); // a server that starts again finds its port free
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  if (port < 0 || port > 65535 || bind(descriptor, reinterpret_cast<sockaddr *>(&address), sizeof address) != 0 ||
      ::listen(descriptor, 64) != 0) {
    error = "Socket bind error " + std::to_string(errno);
    ::close(descriptor);
    return 0;
  }
  return add(descriptor, OwnPort(descriptor), true);
}

int Sockets::port(SocketId listener) {
  const Socket *socket = find(listener);
  return socket ? socket->port : 0;
}

SocketId Sockets::connect(Bytes host, int port, std::string &error) {
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_STREAM;
  if (getaddrinfo(std::string(host).c_str(), nullptr, &wanted, &found) != 0) {
    error = "Invalid host specified " + std::string(host);
    return 0;
  }
  sockaddr_in address = *reinterpret_cast<sockaddr_in *>(found->ai_addr);
  freeaddrinfo(found);
  address.sin_port = htons(static_cast<std::uint16_t>(port));
  const int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  if (descriptor < 0) {
    error = "Unable to allocate socket";
    return 0;
  }
  if (const int code = ConnectWithin(descriptor, address, connectLimit)) {
    error = "Unable to connect to server: " + std::to_string(code);
    ::close(descriptor);
    return 0;
  }
  SetUpConnection(descriptor);
  return add(descriptor, 0, false);
}

SocketId Sockets::accept(SocketId listener) {
  const Socket *from = find(listener);
  if (!from || !from->listens) return 0;
  const int descriptor = accept4(from->descriptor, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  if (descriptor < 0) return 0;
  SetUpConnection(descriptor);
  return add(descriptor, from->port, false);
}

void Sockets::close(SocketId id) {
  const Socket *socket = find(id);
  if (!socket) return;
  // Reads the rest of the received data first. Otherwise the system would also discard data that was written and not
  // sent yet.
  char unread[4096];
  for (int i = 0; i < 100 && !socket->listens && recv(socket->descriptor, unread, sizeof unread, 0) > 0; i++) {
  }
  ::close(socket->descriptor);
  if (socket->timer >= 0) ::close(socket->timer);
  sockets_.erase(id);
}

// ---- data ----------------------------------------------------------------------------------------------------------

std::string Sockets::read(SocketId id, std::size_t atMost) {
  Socket *socket = find(id);
  std::string data;
  if (!socket || socket->listens) return data;
  data.resize(atMost);
  std::size_t size = 0;
  while (size < atMost) {
    const std::size_t asked = atMost - size;
    const ssize_t got = recv(socket->descriptor, data.data() + size, asked, 0);
    if (got > 0) {
      size += static_cast<std::size_t>(got);
      // recv() has returned less than asked for, so there is no more data now. New data will give a new event.
      if (static_cast<std::size_t>(got) < asked && !socket->ended) break;
    } else if (got < 0 && errno == EINTR) {
      continue;
    } else {
      if (got == 0 || errno != EAGAIN) tell(id, *socket, SocketNews::closed);
      break;
    }
  }
  if (size == atMost && atMost > 0) tell(id, *socket, SocketNews::readable); // there may be more
  data.resize(size);
  return data;
}

long Sockets::write(SocketId id, Bytes data) {
  Socket *socket = find(id);
  if (!socket || socket->listens) return -1;
  const ssize_t taken = send(socket->descriptor, data.data(), data.size(), MSG_NOSIGNAL);
  if (taken < 0 && errno != EAGAIN) return -1;
  if (taken < static_cast<ssize_t>(data.size())) socket->full = true;
  return taken < 0 ? 0 : taken;
}

std::string Sockets::localAddress(SocketId id) {
  const Socket *socket = find(id);
  return socket ? AddressOf(socket->descriptor, getsockname) : "";
}

std::string Sockets::peerAddress(SocketId id) {
  const Socket *socket = find(id);
  return socket ? AddressOf(socket->descriptor, getpeername) : "";
}

// The timer is registered with the id of the socket. So when the time is over, the socket gets a `readable` event.
void Sockets::remind(SocketId id, int milliseconds) {
  Socket *socket = find(id);
  if (!socket) return;
  if (socket->timer < 0) {
    socket->timer = timerfd_create(CLOCK_MONOTONIC, TFD_NONBLOCK | TFD_CLOEXEC);
    epoll_event wanted{};
    wanted.events = EPOLLIN | EPOLLET;
    wanted.data.u32 = static_cast<std::uint32_t>(id);
    epoll_ctl(epoll_, EPOLL_CTL_ADD, socket->timer, &wanted);
  }
  const itimerspec once{.it_value = {.tv_sec = milliseconds / 1000, .tv_nsec = milliseconds % 1000 * 1000000L + 1}};
  timerfd_settime(socket->timer, 0, &once, nullptr);
}

} // namespace desk
