// Sends and receives whole messages over TCP, both those of clients and text commands.
//
// Each protocol is a class derived from Connection. It returns how long a message is, and its function receive() gets
// each message when all of it has arrived. Sending never waits: what cannot be sent at once is put into a queue. While
// the queue is long, nothing is read from this connection.
//
// While a handler waits for something, further messages may arrive, or the connection may be closed. The Connection
// object exists until its handlers have returned.
#pragma once

#include "desk/desktop.h"

#include <memory>

constexpr std::int32_t LargestMessage = 16 << 20;
// The longest message that a program can send before a login, in bytes. Otherwise a few connections could fill the
// memory.
constexpr std::int32_t LargestFromStranger = 1 << 20;
// The most connections on each port. When one more program connects, a connection without a login is closed to make
// room.
constexpr std::size_t MostConnections = 50;
constexpr int LongestSilence = 30000; // milliseconds without any data in the middle of a message

// How to find the length of a message.
struct Framing {
  std::size_t headSize;  // how many bytes have to arrive before `length` can be called
  std::int32_t smallest; // a message that is shorter than this, or longer than LargestMessage, ends the connection
  std::int32_t (*length)(std::string_view head); // returns the length of the whole message
};

class Connection : public std::enable_shared_from_this<Connection> {
public:
  explicit Connection(const Framing &framing) : framing_(framing) {}
  virtual ~Connection() = default;
  Connection(const Connection &) = delete;

  bool isOpen() const { return socket_ != 0; }
  bool send(std::string_view message); // returns false if the connection has ended
  void close();                        // messages that were not sent yet are lost
  std::string ownAddress() const;      // such as 10.0.0.7
  const std::string &peerAddress() const { return peerAddress_; }
  bool fromThisMachine() const;

protected:
  virtual void opened() {}
  virtual bool isStranger() const { return false; } // true until a user has logged in
  // Whether this message is a login with a password. The server may delay it, to stop programs that try many passwords.
  virtual bool checksPassword(std::string_view) const { return false; }
  // If true, messages are answered one after the other: receive() gets the next one only after it has returned.
  virtual bool answersInOrder() const { return false; }
  virtual void receive(std::string_view message) = 0; // `message` includes its header
  // turnHasCome() is sometimes called even if no work was put off.
  virtual void turnHasCome() {} // askForTurn() puts off work; this is called when it is time to do it
  virtual void closed() {}      // called once, whichever side closes the connection

  void askForTurn();         // calls turnHasCome() after the events that are already in the queue
  void receiveWhatHasCome(); // call this before waiting for a message: it may have arrived already

private:
  friend class Transport;
  void read();
  bool waitsToLogIn(std::string_view message);
  void watchSilence(bool heard);
  void flush();
  bool backedUp() const;

  const Framing framing_;
  desk::SocketId socket_ = 0, listener_ = 0;
  std::string peerAddress_;
  std::string received_, unsent_;
  std::size_t sentOfQueue_ = 0; // how many bytes of unsent_ have been sent already
  // True while a login is delayed, to slow down programs that try many passwords.
  bool inLine_ = false;
  // Whether a message is still being answered, and whether more data has arrived meanwhile.
  bool answers_ = false, missedNews_ = false;
  long silentUntil_ = 0; // the connection is closed at this time if no more data arrives
};

// Accepts connections on the port, and calls `make` for each. 0 stands for any free port. Returns the port. If another
// program uses it, shows a message and returns 0.
using MakeConnection = std::function<std::shared_ptr<Connection>()>;
int Listen(int port, MakeConnection make);
bool IsListening(); // true if Listen() has opened any port
// Returns false if the connection fails, after a message to the user.
bool Connect(std::string_view host, int port, const std::shared_ptr<Connection> &connection);

void HandleSocketEvent(const desk::SocketEvent &event);
// Closes all connections, and stops listening. Call this at the end of the program, while `desktop` still exists.
void CloseAllSockets();
