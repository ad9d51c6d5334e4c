// Connections in memory, for tests. Both ends belong to the program, or one end belongs to the test (SimulatedPeer).
#pragma once

#include "desk/desktop.h"

#include <deque>
#include <map>

namespace desk {

class SimulatedNetwork : public Network {
public:
  explicit SimulatedNetwork(Loop &loop) : loop_(loop) {}

  std::size_t capacity = 8192;              // bytes that one end can send before the other end reads them
  std::string callersAddress = "127.0.0.1"; // address of the other end of every connection

  // remind() schedules a `readable` event for later. This posts all such events immediately.
  void remindNow();
  bool due(const SocketEvent &event); // false: ignore the event, as its socket is closed

  SocketId listen(int port, std::string &error) override;
  int port(SocketId listener) override;
  SocketId connect(Bytes host, int port, std::string &error) override;
  SocketId accept(SocketId listener) override;
  std::string read(SocketId, std::size_t atMost) override;
  long write(SocketId, Bytes data) override;
  std::string localAddress(SocketId) override { return "127.0.0.1"; }
  std::string peerAddress(SocketId) override { return callersAddress; }
  void remind(SocketId id, int) override { reminders_.push_back(id); }
  void close(SocketId) override;

private:
  friend class SimulatedPeer;
  struct Socket {
    int port = 0;              // port on which the program listens; 0: this end opened the connection
    SocketId other = 0;        // socket at the other end; 0: closed
    std::string arrived;       // data that was not read yet
    bool toldReadable = false; // a `readable` event is in the queue
    bool full = false;         // a write did not fit: a writable event follows
    bool listens = false;
    std::deque<SocketId> callers; // connections that wait for accept()
    // Set if the socket belongs to the test and not to the program. When data arrives, for example, the test gets this
    // call, and the program gets no event.
    std::function<void()> test;
  };
  Socket *find(SocketId);
  Socket *listener(int port, SocketId &id);
  void tell(SocketId, Socket &, SocketNews);

  Loop &loop_;
  std::map<SocketId, Socket> sockets_;
  std::vector<SocketId> reminders_;
  SocketId last_ = 0;
};

// The test's own end of a connection.
class SimulatedPeer {
public:
  SimulatedPeer(SimulatedNetwork &network, int port); // connects to a port on which the program listens
  ~SimulatedPeer() { close(); }
  SimulatedPeer(const SimulatedPeer &) = delete;

  std::function<void()> onNews; // called when something arrived or the other end closed
  bool connected() const;       // false once the tested program has closed the connection
  long send(Bytes data) { return network_.write(socket_, data); } // returns how many bytes were sent
  std::string received(std::size_t atMost = 1 << 20) { return network_.read(socket_, atMost); }
  void close() { network_.close(socket_); }

private:
  SimulatedNetwork &network_;
  SocketId socket_;
};

} // namespace desk
