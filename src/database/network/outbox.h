// The report chunks that are on their way to one workstation. Each goes when the one before it has been acknowledged.
//
// A run does not wait for that: it fills the outbox and ends, so that a slow printer, or a user who thinks about its
// dialog, keeps nobody else from running reports. Only a run that is far ahead waits, and others are served meanwhile.
#pragma once

#include "database/network/codec.h"
#include "database/network/transport.h"

#include <deque>

constexpr std::size_t FullOutbox = 32 << 20; // bytes
constexpr int LongestWaitForRoom = 30000;    // milliseconds without an acknowledgement

class Outbox {
public:
  explicit Outbox(std::shared_ptr<Connection> connection) : connection_(std::move(connection)) {}

  // `run` is any number from 1 that tells its chunks from others. False: that run was broken off, or the workstation has
  // gone or takes nothing; what it has left in here is dropped.
  bool addChunk(std::int64_t run, const MessageWriter &chunk);
  bool waitUntilTaken(std::int64_t run); // all its chunks have been acknowledged; false as above
  void addReply(std::string message);    // goes when all chunks before it have been acknowledged
  void acknowledge(bool brokeOff);
  void abandon(); // the session has ended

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
  std::size_t size_ = 0;            // of those
  std::int64_t unacknowledged_ = 0; // the run of the chunk that has gone
  std::int64_t dropped_ = 0;
  std::int64_t heldUp_ = 0, sizeWhenHeldUp_ = 0; // the latest run that had to wait for room, and the database then
  bool abandoned_ = false;
};
