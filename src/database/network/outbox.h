// The report chunks that are on their way to one workstation. Each is sent when the one before it
// has been acknowledged.
//
// A report does not wait for that: it fills the outbox and ends. So a slow printer, or a user who thinks
// about a dialog, keeps nobody else from running reports. Only a report that is far ahead waits, and others
// are served meanwhile.
#pragma once

#include "database/network/codec.h"
#include "database/network/transport.h"

#include <deque>

constexpr std::size_t FullOutbox = 32 << 20; // bytes
constexpr int LongestWaitForRoom = 30000;    // milliseconds without an acknowledgement

class Outbox {
public:
  explicit Outbox(std::shared_ptr<Connection> connection) : connection_(std::move(connection)) {}

  // `run` is the number of the report or job to which the chunk belongs, from 1. Returns false if the report or job was
  // broken off, or if the workstation has left or does not acknowledge. Its chunks in the outbox are dropped then.
  bool addChunk(std::int64_t run, const MessageWriter &chunk);
  bool waitUntilTaken(std::int64_t run); // until all its chunks are acknowledged; returns false as addChunk does
  void addReply(std::string message);    // sent when all chunks before it have been acknowledged
  void acknowledge(bool brokeOff);
  void abandon(); // called when the session has ended

private:
  struct Letter {
    std::int64_t run; // 0: a reply
    std::string message;
  };
  bool isUnwanted(std::int64_t run) const { return abandoned_ || dropped_ == run || !connection_->isOpen(); }
  void post(Letter letter);
  void sendNext();
  void drop(std::int64_t run);

  const std::shared_ptr<Connection> connection_;
  std::deque<Letter> waiting_;
  std::size_t size_ = 0;            // of the waiting messages, in bytes
  std::int64_t unacknowledged_ = 0; // the report or job whose chunk was sent, and is not acknowledged yet
  std::int64_t dropped_ = 0;
  std::int64_t heldUp_ = 0, sizeWhenHeldUp_ = 0; // the latest report that had to wait for room, and the file size then
  bool abandoned_ = false;
};
