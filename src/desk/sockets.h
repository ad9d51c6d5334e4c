// Network connections without threads: new data, for example, comes as an event of the loop.
//
// descriptor() becomes readable when there is news, and collect() makes events of it. If a socket is closed while its
// event is still in the queue, due() returns false, and the loop drops the event.
#pragma once

#include "desk/desktop.h"

#include <map>

namespace desk {

class Sockets : public Network {
public:
  explicit Sockets(Loop &loop); // the loop that gets the events
  ~Sockets() override;
  Sockets(const Sockets &) = delete;

  int descriptor() const { return epoll_; }
  void collect(int milliseconds = 0); // waits at most this long for news, -1: for ever
  bool due(const SocketEvent &event);

  SocketId listen(int port, std::string &error) override;
  int port(SocketId listener) override;
  SocketId connect(Bytes host, int port, std::string &error) override;
  SocketId accept(SocketId listener) override;
  std::string read(SocketId, std::size_t atMost) override;
  long write(SocketId, Bytes data) override;
  std::string localAddress(SocketId) override;
  std::string peerAddress(SocketId) override;
  void remind(SocketId, int milliseconds) override;
  void close(SocketId) override;

private:
  struct Socket {
    int descriptor = -1;
    int timer = -1;       // descriptor of a timer for this socket; -1: none
    int port = 0;         // port on which the program listens; 0: this end opened the connection
    bool listens = false; // it accepts connections
    bool full = false;    // a write did not fit, so a writable event follows
    bool ended = false;   // the other end has closed
    unsigned waiting = 0; // which events of this socket are in the queue: one bit for each SocketNews
  };
  SocketId add(int descriptor, int port, bool listens);
  Socket *find(SocketId);
  void tell(SocketId, Socket &, SocketNews);

  Loop &loop_;
  int epoll_;
  std::map<SocketId, Socket> sockets_;
  SocketId last_ = 0;
};

} // namespace desk
