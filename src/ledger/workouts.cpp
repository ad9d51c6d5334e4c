#include "ledger/workouts.h"

#include <map>

static std::map<CreateFrom::Kind, std::function<void(void *record)>> table;

void AddWorks(std::span<const RecordWork> works) {
  for (const RecordWork &work : works) table.insert_or_assign(work.kind, work.run);
}

void WorkOutRecord(CreateFrom::Kind kind, void *record) {
  if (const auto work = table.find(kind); work != table.end()) work->second(record);
}
