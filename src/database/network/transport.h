// Whole messages over TCP, for the binary protocol and for text commands.
//
// A protocol derives from Connection. It tells how long a message is, and gets each message when its last byte has
// come. Sending never waits: what the socket does not take is put into a queue of that connection. While the queue is
// long, nothing is read from its peer.
//
// A message is handled inside the loop's socket event. If the handler waits or polls, it may get further messages, also
// of the same connection, and the connection may close at any such moment. The object stays in memory until its
// handlers have returned.
#pragma once

#include "desk/desktop.h"

#include <memory>

constexpr std::int32_t LargestMessage = 16 << 20;
constexpr std::int32_t LargestFromStranger = 1 << 20; // bytes, before a login: else a few peers could fill the memory
constexpr std::size_t MostConnections = 50;           // on each port; if more come, one without a user is closed
constexpr int LongestSilence = 30000;                 // milliseconds that a peer may pause in the middle of a message

// How a protocol finds the length of a message.
struct Framing {
  std::size_t headSize;                          // how many bytes are needed to find the length
  std::int32_t smallest;                         // a length below this, or above LargestMessage, ends the connection
  std::int32_t (*length)(std::string_view head); // returns the length of the whole message
};

class Connection : public std::enable_shared_from_this<Connection> {
public:
  explicit Connection(const Framing &framing) : framing_(framing) {}
  virtual ~Connection() = default;
  Connection(const Connection &) = delete;

  bool isOpen() const { return socket_ != 0; }
  bool send(std::string_view message); // false: the connection has ended, perhaps just now
  void close();                        // what is still in the queue is lost
  std::string ownAddress() const;      // such as 10.0.0.7
  const std::string &peerAddress() const { return peerAddress_; }
  bool fromThisMachine() const;

protected:
  virtual void opened() {}
  virtual bool isStranger() const { return false; }                     // no user has logged in on it
  virtual bool checksPassword(std::string_view) const { return false; } // a login, which may have to wait (logins.h)
  virtual bool answersInOrder() const { return false; } // true: the next message waits until `receive` has returned
  virtual void receive(std::string_view message) = 0;   // `message` includes its head
  virtual void turnHasCome() {}                         // called after askForTurn, and when the socket takes more data
  virtual void closed() {}                              // called once, whichever side has closed the connection

  void askForTurn();         // turnHasCome is called after all events that wait now
  void receiveWhatHasCome(); // for a handler that waits for another message, which may have come already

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
  std::size_t sentOfQueue_ = 0;               // bytes at the front of unsent_ that were already sent
  bool inLine_ = false;                       // the first message in received_ is a login that has to wait
  bool answers_ = false, missedNews_ = false; // a message is being answered; more has come meanwhile
  long silentUntil_ = 0;                      // when the connection is closed if its peer stays silent
};

// Accepts connections on the port, and calls `make` for each. Port 0 takes any free port. Returns the port. If the port
// cannot be used, shows a message and returns 0.
using MakeConnection = std::function<std::shared_ptr<Connection>()>;
int Listen(int port, MakeConnection make);
bool IsListening(); // on any port
// Returns false if there is no connection; the reason was logged and shown.
bool Connect(std::string_view host, int port, const std::shared_ptr<Connection> &connection);

void HandleSocketEvent(const desk::SocketEvent &event);
void CloseAllSockets(); // before the desktop is closed
