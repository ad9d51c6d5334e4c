// Eleven queues in the database file, through which other programs can pass work to each other. The newest entry is
// taken first. Inside a database transaction, changes to the queues are committed or undone with it.
#pragma once

#include <cstdint>

struct QueueEntry {
  std::int16_t a = 0, b = 0;
  std::int32_t c = 0;
};
// Queues are numbered from 0.
bool D4QueuePush(int queue, const QueueEntry &entry);
bool D4QueuePop(int queue, QueueEntry &entry); // takes the newest entry, as from a stack; false when there is none
