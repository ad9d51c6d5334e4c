// Eleven stacks of small entries that live in the file, for programs that leave work to each other. They are kept with the
// hold that they belong to, as records are.
#pragma once

#include <cstdint>

struct QueueEntry {
  std::int16_t a = 0, b = 0;
  std::int32_t c = 0;
};
// Queues are numbered from 0.
bool D4QueuePush(int queue, const QueueEntry &entry);
bool D4QueuePop(int queue, QueueEntry &entry); // the one that came last; false when it is empty
