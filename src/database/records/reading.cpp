// Reads, counts and locks records and settings in a server or single-user program, not in a client.
#include "core/services.h"
#include "database/records/blocks.h"
#include "database/records/database.h"
#include "database/records/fileform.h"
#include "database/records/local.h"
#include "database/records/locks.h"
#include "database/records/needs.h"
#include "database/records/records.h"
#include "messages/Records.h"

#include <algorithm>

bool LocalCalls::find(Register number, std::string_view key, void *record, int fields, bool exact, Search search,
                      Found &found) {
  const RecordInFileForm converted(number, record);
  found = D4RecordSearch(number, key, record, fields, exact, search);
  return found.id != NoRecord;
}

bool LocalCalls::exists(Register number, const void *record, Recid *id) {
  // The record is converted in place, and converted back when this function returns.
  const RecordInFileForm converted(number, const_cast<void *>(record));
  const Found found = D4KeySearch(number, MainKeyName(number), record, 0, true, Search::forward);
  if (id) *id = found.id;
  return found.id != NoRecord;
}

bool LocalCalls::readById(Register number, Recid id, void *record) {
  const RecordInFileForm converted(number, record);
  return D4RecordReadRecid(number, id, record);
}

bool LocalCalls::readNth(Register number, std::string_view key, std::int32_t n, void *record, Recid &id) {
  id = NoRecord;
  const RecordInFileForm converted(number, record);
  return n > 0 && D4KeyReadNth(number, key, n, record, &id);
}

bool LocalCalls::readNthFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid &id,
                                bool fromEnd) {
  ResetRecordRows(number, record);
  const bool found = n > 0 && readNth(number, key, fromEnd ? D4KeyCount(number, key) - n + 1 : n, record, id);
  FreeRecordRows(number, record);
  return found;
}

void LocalCalls::step(Register number, std::string_view key, void *record, Recid &id, Search direction) {
  Found here;
  {
    const RecordInFileForm converted(number, record);
    here = D4KeySearch(number, key, record, 0, false, Search::forward);
  }
  const std::int32_t last = D4KeyCount(number, key);
  // Position of the record or, if it was deleted meanwhile, of the next one.
  std::int32_t position = here.id == NoRecord ? last : here.position;
  if (here.id == id) position += direction == Search::forward ? 1 : -1;
  readNth(number, key, std::clamp(position, 1, std::max(last, 1)), record, id);
}

std::int32_t LocalCalls::count(Register number, std::string_view key) { return D4KeyCount(number, key); }

bool LocalCalls::lockAndRead(Register number, Recid id, void *record) {
  if (!AddRecordLock(number, id)) return false;
  if (readById(number, id, record)) return RememberGiven(number, id, record), true;
  RemoveRecordLock(number, id);
  ShowLangMessage(msg::RecordDeleted);
  return false;
}
void LocalCalls::unlock(Register number, Recid id) { RemoveRecordLock(number, id); }
bool LocalCalls::lockRegister(Register number) {
  if (!AddRegisterLock(number)) return false;
  const OwnedHandle stored(readBlock(number));
  RememberGivenSettings(number, BytesOf(stored.get()));
  return true;
}
void LocalCalls::unlockRegister(Register number) { RemoveRegisterLock(number); }

Handle LocalCalls::readBlock(BlockNumber number) {
  const BlockDesc *desc = FindBlockDesc(number);
  if (const Handle remembered = RememberedBlock(number)) return remembered;
  const std::int32_t stored = D4BlockSize(number);
  if (!desc || stored <= 0) return {};
  const Handle data = M4NewHandle(desc->fixed() ? desc->size : stored);
  const std::int32_t size = M4GetHandleSize(data);
  D4BlockRead(number, M4HandleData(data), size);
  ConvertBlockIfForeign(*desc, M4HandleData(data), size, Way::fromForeign);
  return data;
}

DatabaseSpace LocalCalls::space() {
  const long free = std::min<long>(desktop->machine.freeKilobytes(DatabaseFolder()), INT32_MAX); // at most 2 TB
  return {static_cast<std::int32_t>(free), static_cast<std::int32_t>(D4FileSize() / 1024)};
}
