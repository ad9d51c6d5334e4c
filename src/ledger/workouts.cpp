#include "ledger/workouts.h"

#include "ledger/numbers.h"
#include "messages.h"

#include <cstring>
#include <map>

namespace {

std::map<CreateFrom::Kind, RecordWork> table;

const RecordWork *FindWork(CreateFrom::Kind kind) {
  const auto found = table.find(kind);
  return found == table.end() ? nullptr : &found->second;
}

} // namespace

bool RecordWork::begin(Register number, void *document, Register from, Recid id, void *source) {
  if (IsRecordLocked(from, id) || !ReadRecordById(from, id, source)) return false;
  NewRecord(number, document);
  return true;
}

Recid RecordWork::store(Register number, void *document) {
  Recid id = NoRecord;
  if (CheckNumber(number, document, nullptr, msg::RecordExists)) return NoRecord;
  return InsertRecordUnchecked(number, document, &id) ? id : NoRecord;
}

void AddWorks(std::span<const RecordWork> works) {
  for (const RecordWork &work : works) table.insert_or_assign(work.kind, work);
}

Recid CreateFromRecord(CreateFrom::Kind kind, Register number, void *record) {
  const RecordWork *work = FindWork(kind);
  return work && work->number == number ? work->run(record) : NoRecord;
}

Recid CreateRecordFrom(CreateFrom::Kind kind, Recid source) {
  const RecordWork *work = FindWork(kind);
  if (!work) ShowLangMessage(msg::NotInThisVersion);
  if (!work || work->link < 0) return NoRecord;
  const RecordBuffer document(work->number);
  std::memcpy(static_cast<std::byte *>(document.get()) + work->link, &source, sizeof source);
  return CreateFromRecord(kind, work->number, document.get());
}

void WorkOutRecord(CreateFrom::Kind kind, void *record) {
  const RecordWork *work = FindWork(kind);
  if (!work) return ShowLangMessage(msg::NotInThisVersion);
  CreateFromRecord(kind, work->number, record);
}
