#include "database/records/records.h"

#include "database/records/blocks.h"
#include "database/records/database.h"
#include "database/records/holds.h"
#include "database/records/local.h"
#include "database/records/rules.h"
#include "definitions/passwords.h"

#include <cstring>
#include <utility>
#include <vector>

std::uint32_t storeCount = 0;

RecordCalls &LocalRecords() {
  static LocalCalls local;
  return local;
}
RecordCalls &Route() { return IsClient() ? ServerRecords() : LocalRecords(); }

std::string_view MainKeyName(Register number) {
  const KeyDesc *key = DescribeRecord(number).mainKey();
  return key ? std::string_view(key->name) : std::string_view();
}
static std::string_view KeyOrMain(Register number, std::string_view key) {
  return key.empty() ? MainKeyName(number) : key;
}

void ClearRecord(Register number, void *record) {
  FreeRecordRows(number, record);
  std::memset(record, 0, RecordTypeSize(number));
}

// ---- finding ------------------------------------------------------------------------------------------------------

static bool FindIn(Register number, std::string_view key, void *record, int fields, bool exact, Search search,
                   Found *found) {
  Found place;
  const bool done = Route().find(number, KeyOrMain(number, key), record, fields, exact, search, place);
  if (!done && search == Search::forward) ClearRecord(number, record);
  if (found) *found = place;
  return done;
}
bool FindRecord(Register number, void *record, int fields, bool exact, Found *found) {
  return FindIn(number, {}, record, fields, exact, Search::forward, found);
}
bool FindRecordByKey(Register number, std::string_view key, void *record, int fields, bool exact, Found *found) {
  return FindIn(number, key, record, fields, exact, Search::forward, found);
}
bool FindRecordBack(Register number, void *record, int fields, bool exact, Found *found) {
  return FindIn(number, {}, record, fields, exact, Search::backward, found);
}
bool FindRecordBackByKey(Register number, std::string_view key, void *record, int fields, bool exact, Found *found) {
  return FindIn(number, key, record, fields, exact, Search::backward, found);
}

bool RecordExists(Register number, const void *record, Recid *id) { return Route().exists(number, record, id); }
bool ReadRecordById(Register number, Recid id, void *record) { return Route().readById(number, id, record); }
void ExpectRecord(Recid id) {
  if (!IsClient()) D4ExpectRecord(id);
}

bool ReadNthRecord(Register number, std::int32_t n, void *record, Recid *id) {
  return ReadNthRecordByKey(number, {}, n, record, id);
}
bool ReadNthRecordByKey(Register number, std::string_view key, std::int32_t n, void *record, Recid *id) {
  Recid found = NoRecord;
  const bool done = n > 0 && Route().readNth(number, KeyOrMain(number, key), n, record, found);
  if (id) *id = found;
  return done;
}
bool ReadNthRecordFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid *id,
                          bool fromEnd) {
  Recid found = NoRecord;
  const bool done = Route().readNthFromEnd(number, KeyOrMain(number, key), n, record, found, fromEnd);
  if (id) *id = found;
  return done;
}

void NextRecordFrom(Register number, void *record, Recid &id, std::string_view key) {
  Route().step(number, KeyOrMain(number, key), record, id, Search::forward);
}
void PrevRecordFrom(Register number, void *record, Recid &id, std::string_view key) {
  Route().step(number, KeyOrMain(number, key), record, id, Search::backward);
}

bool NextRecord(Register number, void *record, int fields, bool goOn, std::int32_t &position) {
  return NextRecordByKey(number, {}, record, fields, goOn, position);
}
bool NextRecordByKey(Register number, std::string_view key, void *record, int fields, bool goOn, std::int32_t &position,
                     Recid *id) {
  if (!goOn) return false;
  if (position >= 0) return ReadNthRecordByKey(number, key, ++position, record, id);
  Found found;
  const bool done = FindRecordByKey(number, key, record, fields, false, &found);
  position = found.position;
  if (id) *id = found.id;
  return done;
}

std::int32_t CountRecords(Register number) { return CountRecordsByKey(number, MainKeyName(number)); }
std::int32_t CountRecordsByKey(Register number, std::string_view key) {
  return !key.empty() ? Route().count(number, key) : 0;
}

// ---- storing ------------------------------------------------------------------------------------------------------
// Automatic actions after a record is stored, such as printing it, run in the program in which the user works. So a
// server that stores a record for a client leaves them to the client.

int InsertRecord(Register number, void *record, Recid &id) {
  ++storeCount;
  const TypedPasswords typed(number, record);
  const int result = Route().insert(number, record, id);
  if (result != 0) typed.putBack();
  if (result == 0 && !ServingClient()) AutoActionsAfterInsert(number, record, id);
  return result;
}
int UpdateRecord(Register number, void *record, Recid &id) {
  ++storeCount;
  const RecordBuffer stored(number);
  const TypedPasswords typed(number, record);
  const int result = Route().update(number, record, stored.get(), id);
  if (result != 0) typed.putBack();
  if (result == 0 && !ServingClient()) AutoActionsAfterUpdate(number, record, stored.get(), id);
  return result;
}
void DeleteRecord(Register number, void *record, Recid &id) {
  ++storeCount;
  Route().remove(number, record, id);
}
void StoreRecord(Register number, void *record, bool update, Recid &id) {
  ++storeCount;
  Route().store(number, record, update, id);
}
void NewRecord(Register number, void *record) { Route().makeNew(number, record); }
void DuplicateRecord(Register number, void *record) { Route().duplicate(number, record); }

static int openHolds = 0;
// Functions to call when a database transaction ends. A transaction can be opened inside another one, so each function
// has the depth of its transaction: 1 for the outermost.
static std::vector<std::pair<int, std::function<void()>>> workAtEnd;
static std::vector<std::function<void()>> workAfterHolds;

bool HoldIsOpen() { return openHolds > 0 || textImportRuns; }

void BeginDbUpdate() {
  openHolds++;
  if (!IsClient()) D4DiskHold();
}
bool EndDbUpdate() {
  // A client has nothing to commit: the server commits each of its requests.
  const bool kept = IsClient() || D4DiskFlush();
  // If the commit has failed, the cached settings may differ from the stored ones.
  if (!kept) ForgetBlocks();
  if (!kept && openHolds == 1) TellClientWhyNotStored();
  while (!workAtEnd.empty() && workAtEnd.back().first == openHolds) {
    const auto work = std::move(workAtEnd.back().second);
    workAtEnd.pop_back();
    work();
  }
  if (--openHolds == 0)
    for (const auto &work : std::exchange(workAfterHolds, {})) work();
  return kept;
}
void AfterHolds(std::function<void()> work) { openHolds == 0 ? work() : workAfterHolds.push_back(std::move(work)); }
void AtEndOfHold(std::function<void()> work) {
  if (openHolds == 0) return work();
  workAtEnd.emplace_back(openHolds, std::move(work));
}
void BeforeCommit(std::function<void()> work) { D4BeforeCommit(std::move(work)); }

// ---- locks --------------------------------------------------------------------------------------------------------

bool LockAndReadRecord(Register number, Recid id, void *record) { return Route().lockAndRead(number, id, record); }
void UnlockRecord(Register number, Recid id) { Route().unlock(number, id); }
bool LockRegister(Register number) { return Route().lockRegister(number); }
void UnlockRegister(Register number) { Route().unlockRegister(number); }
