#include "database/records/locks.h"

#include "blocks/LockDatesBlock.h"
#include "database/records/blocks.h"
#include "database/records/needs.h"
#include "database/records/records.h"
#include "database/records/room.h"
#include "messages/Editing.h"
#include "messages/Program.h"
#include "texts/Sharing.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace {

constexpr std::size_t MostRecordLocks = 100, MostRegisterLocks = 20;

struct Lock {
  std::int32_t session;
  Register number;
  Recid id; // NoRecord: the lock is on a settings block
  std::optional<GivenRecord> given = {};
  std::optional<GivenSettings> settings = {};

  bool on(Register otherNumber, Recid otherId) const { return number == otherNumber && id == otherId; }
  bool isOwn() const { return session == CurrentSession().id; }
};
std::vector<Lock> recordLocks, registerLocks;

bool HasLock(const std::vector<Lock> &locks, Register number, Recid id) {
  return std::ranges::any_of(locks, [&](const Lock &lock) { return lock.on(number, id); });
}
bool IsLocked(const std::vector<Lock> &locks, Register number, Recid id) {
  const bool locked = HasLock(locks, number, id);
  if (locked) ShowLangMessage(msg::BeingEdited);
  return locked;
}

Lock *FindOwn(std::vector<Lock> &locks, Register number, Recid id) {
  const auto lock = std::ranges::find_if(locks, [&](const Lock &lock) { return lock.on(number, id) && lock.isOwn(); });
  return lock == locks.end() ? nullptr : &*lock;
}

// One client can have half of all locks at most, so that other users can still edit.
bool Add(std::vector<Lock> &locks, std::size_t most, int tooMany, Register number, Recid id) {
  const bool hasHisShare =
      ServingClient() && std::cmp_greater_equal(std::ranges::count_if(locks, &Lock::isOwn), most / 2);
  if (hasHisShare || locks.size() >= most) {
    ShowLangMessage(hasHisShare ? texts::Sharing::EditingTooMuch : tooMany);
    return false;
  }
  locks.push_back({CurrentSession().id, number, id});
  return true;
}

} // namespace

bool IsRecordLocked(Register number, Recid id) { return !IsClient() && IsLocked(recordLocks, number, id); }

bool IsBeingEdited(Register number, Recid id) { return HasLock(recordLocks, number, id); }

bool AddRecordLock(Register number, Recid id) {
  return !IsLocked(recordLocks, number, id) && Add(recordLocks, MostRecordLocks, msg::TooManyRecordsEdited, number, id);
}

// Clients keep a copy of some settings, so these can be changed only while nobody else is logged in. An exception are
// the dates up to which the books are closed: only the server checks them, so old copies at the clients do no harm.
// They can always be changed at the server itself.
bool OthersKeepSettings(BlockNumber number) {
  const int himself = ServingClient() ? 1 : 0;
  const bool isChecked = number == LockDatesBlock::number && !ServingClient();
  if (isChecked || !IsKeptByClients(number) || CountSessions() <= himself) return false;
  ShowLangMessage(msg::OthersLoggedIn);
  return true;
}

bool AddRegisterLock(BlockNumber number) {
  if (IsLocked(registerLocks, number, NoRecord) || OthersKeepSettings(number)) return false;
  return Add(registerLocks, MostRegisterLocks, msg::TooManySettingsEdited, number, NoRecord);
}

void RememberGiven(Register number, Recid id, const void *record) {
  Lock *lock = FindOwn(recordLocks, number, id);
  if (!lock) return;
  lock->given.reset();
  if (HasRoomForRows(number, record)) lock->given.emplace(number, record);
}
const GivenRecord *FindGiven(Register number, Recid id) {
  const Lock *lock = FindOwn(recordLocks, number, id);
  return lock && lock->given ? &*lock->given : nullptr;
}

void RememberGivenSettings(BlockNumber number, std::string_view stored) {
  Lock *lock = FindBlockDesc(number) ? FindOwn(registerLocks, number, NoRecord) : nullptr;
  if (lock) lock->settings.emplace(number, stored);
}
const GivenSettings *FindGivenSettings(BlockNumber number) {
  const Lock *lock = FindOwn(registerLocks, number, NoRecord);
  return lock && lock->settings ? &*lock->settings : nullptr;
}

bool IsEditedByOther(Register number, Recid id) {
  const bool edited =
      std::ranges::any_of(recordLocks, [&](const Lock &lock) { return lock.on(number, id) && !lock.isOwn(); });
  if (edited) ShowLangMessage(msg::BeingEdited);
  return edited;
}

bool RemoveRecordLock(Register number, Recid id) {
  return std::erase_if(recordLocks, [&](const Lock &lock) { return lock.on(number, id) && lock.isOwn(); }) > 0;
}
void RemoveRegisterLock(BlockNumber number) {
  std::erase_if(registerLocks, [&](const Lock &lock) { return lock.on(number, NoRecord) && lock.isOwn(); });
}

void ReleaseSessionLocks(std::int32_t session) {
  for (auto *locks : {&recordLocks, &registerLocks})
    std::erase_if(*locks, [&](const Lock &lock) { return lock.session == session; });
}
void ReleaseAllLocks() {
  recordLocks.clear();
  registerLocks.clear();
}
