#include "database/network/outbox.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "database/network/headers.h"

bool Outbox::addChunk(std::int64_t run, const MessageWriter &chunk) {
  const auto unwanted = [&] { return abandoned_ || dropped_ == run || !connection_->isOpen(); };
  const auto mayGoOn = [&] { return size_ < FullOutbox || unwanted() || userBreak; };
  if (!desktop->loop.wait(mayGoOn, LongestWaitForRoom) || size_ >= FullOutbox) drop(run);
  if (unwanted()) return false;
  post({run, ChunkMessage(chunk)});
  return true;
}

void Outbox::addReply(std::string message) { post({0, std::move(message)}); }

void Outbox::acknowledge(bool brokeOff) {
  if (const std::int64_t run = std::exchange(unacknowledged_, 0); run && brokeOff) drop(run);
  sendNext();
}

// In the middle of a run the workstation could not tell a reply from the one that it waits for.
void Outbox::abandon() {
  abandoned_ = true;
  if (unacknowledged_) connection_->close();
}

void Outbox::post(Letter letter) {
  size_ += letter.message.size();
  waiting_.push_back(std::move(letter));
  sendNext();
}

void Outbox::sendNext() {
  while (!unacknowledged_ && !waiting_.empty()) {
    const Letter letter = std::move(waiting_.front());
    waiting_.pop_front();
    size_ -= letter.message.size();
    unacknowledged_ = letter.run;
    connection_->send(letter.message);
  }
}

void Outbox::drop(std::int64_t run) {
  dropped_ = run;
  for (const Letter &letter : waiting_)
    if (letter.run == run) size_ -= letter.message.size();
  std::erase_if(waiting_, [&](const Letter &letter) { return letter.run == run; });
}
