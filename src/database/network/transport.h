// Whole messages over TCP, for the binary protocol and for text commands.
//
// A protocol derives from Connection: it tells how long a message is, and gets each one when its last byte has come.
// What is sent never makes anybody wait: what the socket does not take stands in a queue of that connection, and while
// the queue is long its peer is not listened to.
//
// A message is handled inside the loop's socket event. Whoever waits or polls meanwhile gets further messages, also of
// the same connection, which may close at any such moment: it stays in memory until its handlers have returned.
#pragma once

#include "desk/desktop.h"

#include <memory>

constexpr std::int32_t LargestMessage = 16 << 20;
constexpr std::int32_t LargestFromStranger = 1 << 20; // or a hundred of them could fill the memory
constexpr std::size_t MostConnections = 50;           // on each port; then the oldest stranger gives way
constexpr int LongestSilence = 30000;                 // milliseconds, in the middle of a message

// Where the messages of a protocol tell their length.
struct Framing {
  std::size_t headSize;                          // so many bytes tell it
  std::int32_t smallest;                         // a length below this, or above LargestMessage, ends the connection
  std::int32_t (*length)(std::string_view head); // of the whole message
};

class Connection : public std::enable_shared_from_this<Connection> {
public:
  explicit Connection(const Framing &framing) : framing_(framing) {}
  virtual ~Connection() = default;
  Connection(const Connection &) = delete;

  bool isOpen() const { return socket_ != 0; }
  bool send(std::string_view message); // false: the connection has ended, perhaps just now
  void close();                        // what is still in the queue is lost
  std::string ownAddress() const;      // dotted
  const std::string &peerAddress() const { return peerAddress_; }
  bool fromThisMachine() const;

protected:
  virtual void opened() {}
  virtual bool isStranger() const { return false; }                     // no user has logged in on it
  virtual bool checksPassword(std::string_view) const { return false; } // such a message may wait: logins.h
  virtual bool answersInOrder() const { return false; } // the next message waits until `receive` has returned
  virtual void receive(std::string_view message) = 0;   // with its head
  virtual void turnHasCome() {}                         // after askForTurn, and at other times
  virtual void closed() {}                              // once, by whichever side

  void askForTurn();         // behind all events that wait now
  void receiveWhatHasCome(); // for a handler that waits for a message which may stand right behind its own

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
  std::size_t sentOfQueue_ = 0;               // bytes at the front of unsent_ that have gone
  bool inLine_ = false;                       // its first message is a login that waits
  bool answers_ = false, missedNews_ = false; // while it answers in order
  long silentUntil_ = 0;                      // it is dropped then
};

// Every caller gets a connection from `make`. Port 0 takes any free one. The answer is the port, or 0 when it cannot be
// had, which has been logged and shown.
using MakeConnection = std::function<std::shared_ptr<Connection>()>;
int Listen(int port, MakeConnection make);
bool IsListening();                                                                           // on any port
bool Connect(std::string_view host, int port, const std::shared_ptr<Connection> &connection); // false: logged and shown

void HandleSocketEvent(const desk::SocketEvent &event);
void CloseAllSockets(); // before the desktop goes
