#include "database/network/outbox.h"

#include "core/services.h"
#include "core/userbreak.h"
#include "database/engine/engine.h"
#include "database/network/headers.h"
#include "database/network/sessions.h"
#include "database/records/needs.h"
#include "texts/Sharing.h"

// Adds a part of a report. If the outbox is full, waits until it has room.
bool Outbox::addChunk(std::int64_t run, const MessageWriter &chunk) {
  if (size_ >= FullOutbox && std::exchange(heldUp_, run) != run) sizeWhenHeldUp_ = D4FileSize();
  // While a report waits, the database keeps the old data for it. So the file grows with every change by other users.
  const auto costsTooMuch = [&] { return IsTooMuchForSnapshot(D4FileSize() - sizeWhenHeldUp_); };
  const auto mayGoOn = [&] { return size_ < FullOutbox || isUnwanted(run) || userBreak || costsTooMuch(); };
  const bool wasInTime = desktop->loop.wait(mayGoOn, LongestWaitForRoom);
  if (size_ >= FullOutbox && !isUnwanted(run) && costsTooMuch()) ShowErrorMessage(texts::Sharing::ReportGivenUp);
  if (!wasInTime || size_ >= FullOutbox) drop(run);
  if (isUnwanted(run)) return false;
  post({run, ChunkMessage(chunk)});
  return true;
}

bool Outbox::waitUntilTaken(std::int64_t run) {
  while (unacknowledged_ && !isUnwanted(run)) {
    const auto movesOn = [&, before = waiting_.size()] {
      return waiting_.size() != before || !unacknowledged_ || isUnwanted(run);
    };
    if (!desktop->loop.wait(movesOn, LongestWaitForRoom)) drop(run);
  }
  return !isUnwanted(run);
}

void Outbox::addReply(std::string message) { post({0, std::move(message)}); }

void Outbox::acknowledge(bool brokeOff) {
  if (const std::int64_t run = std::exchange(unacknowledged_, 0); run && brokeOff) drop(run);
  sendNext();
}

// If a report is still being sent, closes the connection. The workstation waits for the reply that comes at the end of
// the report, and would mistake the next reply for it.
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
