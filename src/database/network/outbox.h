// The output of reports that waits to be sent to one workstation. It is sent in parts (chunks), each when the
// workstation has acknowledged the one before.
//
// The report itself does not wait: it writes everything into the outbox and ends. So other users can run reports even
// if this workstation has a slow printer. Only if the outbox is full does the report wait.
#pragma once

#include "database/network/codec.h"
#include "database/network/transport.h"

#include <deque>

constexpr std::size_t FullOutbox = 32 << 20; // bytes
// If the workstation takes no output for so many milliseconds, its report is stopped.
constexpr int LongestWaitForRoom = 30000;

class Outbox {
public:
  explicit Outbox(std::shared_ptr<Connection> connection) : connection_(std::move(connection)) {}

  // Adds a part of the output of the report or job `run`. Returns false if it has to stop, for example because the user
  // has pressed Esc.
  bool addChunk(std::int64_t run, const MessageWriter &chunk);
  // Waits until the workstation has acknowledged all output of the report. Returns false if the user has pressed Esc,
  // or if the workstation does not answer any more.
  bool waitUntilTaken(std::int64_t run);
  void addReply(std::string message); // messages are sent in the order in which they were added
  void acknowledge(bool brokeOff);
  void abandon(); // call this when the workstation's session has ended

private:
  struct Letter {
    std::int64_t run; // number of the report or job; 0 for a reply
    std::string message;
  };
  bool isUnwanted(std::int64_t run) const { return abandoned_ || dropped_ == run || !connection_->isOpen(); }
  void post(Letter letter);
  void sendNext();
  void drop(std::int64_t run);

  const std::shared_ptr<Connection> connection_;
  std::deque<Letter> waiting_;
  std::size_t size_ = 0; // bytes of all messages that wait to be sent
  // A printed report is sent in parts. This is the number of the report whose last part the workstation has not
  // acknowledged yet. 0: none.
  std::int64_t unacknowledged_ = 0;
  std::int64_t dropped_ = 0;
  std::int64_t heldUp_ = 0, sizeWhenHeldUp_ = 0;
  bool abandoned_ = false;
};
