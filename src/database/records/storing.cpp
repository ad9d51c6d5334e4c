// Stores records, and runs the business rules of their registers. Each store is one database transaction: the record,
// its keys and everything that the rules store are committed together or not at all.
#include "core/services.h"
#include "core/userbreak.h"
#include "database/records/blocks.h"
#include "database/records/database.h"
#include "database/records/fileform.h"
#include "database/records/importcounts.h"
#include "database/records/local.h"
#include "database/records/locks.h"
#include "database/records/numbering.h"
#include "database/records/records.h"
#include "database/records/room.h"
#include "database/records/rules.h"
#include "definitions/language.h"
#include "messages/Common.h"
#include "messages/Records.h"
#include "registers/AttachedVc.h"
#include "texts/RecordRows.h"
#include "texts/RefusedSettings.h"

#include <algorithm>

namespace {

// Returned when the business rules have allowed a record, but the database could not store it. No field is wrong then,
// so `errorPosition` names none.
int NotStored(int message = 0) {
  if (message) ShowLangMessage(message);
  errorPosition = {};
  return -1;
}

int RowsDoNotFit(Register number) {
  ShowErrorMessage(msg::TooManyRows, RowsThatFit(number));
  return NotStored();
}

template <class Work> int InOneHold(Register number, void *record, Work work) {
  const OwnBreak own; // even if the user breaks off the job now, this record is stored completely
  return GivingBackNumber(number, record, [&] {
    BeginDbUpdate();
    const int result = work();
    return EndDbUpdate() || result != 0 ? result : NotStored();
  });
}

// Whether the code or number of a changed record was changed to that of another record.
bool TakesKeyOfAnother(Register number, const void *record, const void *stored, Recid id) {
  const KeyDesc *key = DescribeRecord(number).mainKey();
  const auto same = [&](const KeySegment &field) {
    return std::memcmp(static_cast<const std::byte *>(record) + field.offset,
                       static_cast<const std::byte *>(stored) + field.offset, field.length) == 0;
  };
  Recid other = NoRecord;
  return key && !std::ranges::all_of(key->segments, same) && RecordExists(number, record, &other) && other != id;
}

// Some records have data that text files do not have, such as the monthly figures of a balance. If the new copy of a
// record comes without this data, it takes over the data of the stored record.
void KeepData(Register number, Recid id, void *record) {
  const RecordDesc &description = DescribeRecord(number);
  if (description.handleOffset < 0 || description.rowsOffset >= 0) return;
  const auto dataOf = [&](void *buffer) -> Handle & {
    return *reinterpret_cast<Handle *>(static_cast<std::byte *>(buffer) + description.handleOffset);
  };
  if (dataOf(record)) return;
  const RecordBuffer stored(number);
  if (ReadRecordById(number, id, stored.get())) std::swap(dataOf(record), dataOf(stored.get()));
}

// Whether the stored record is approved. Then an import does not overwrite it, as it was posted and has moved stock.
bool IsApprovedHere(Register number, Recid id) {
  const RecordBuffer stored(number);
  return ReadRecordById(number, id, stored.get()) && !ApprovalsOf(number, stored.get()).empty();
}

int KeyIsTaken() {
  ShowLangMessage(msg::RecordExists);
  return 1; // the focus goes to the first field, mostly the code or number
}

// True for page setups and window places: each user has his own records there, and their main key begins with his code.
bool EachUserHasHisOwn(Register number) {
  const RecordDesc &description = DescribeRecord(number);
  const KeyDesc *key = description.mainKey();
  return key && description.signOffset >= 0 && key->segments.front().offset == description.signOffset;
}

bool BelongsToOther(Register number, const void *record) {
  const int offset = DescribeRecord(number).signOffset;
  const bool isOther =
      EachUserHasHisOwn(number) && ServingClient() &&
      Field2Str(static_cast<const std::byte *>(record) + offset, ftCode) != str255(CurrentSession().user);
  if (isOther) HasRight(false);
  return isOther;
}

void StampUser(Register number, void *record) {
  const int offset = DescribeRecord(number).signOffset;
  const str255 user(CurrentSession().user);
  if (offset >= 0) CopyField(static_cast<std::byte *>(record) + offset, &user, ftCode, 5);
}
bool NamesUser(Register number, const void *record) {
  const int offset = DescribeRecord(number).signOffset;
  return offset >= 0 && !Field2Str(static_cast<const std::byte *>(record) + offset, ftCode).empty();
}

bool InsertRaw(Register number, void *record, Recid &id, std::int32_t sequence = 0) {
  ++storeCount;
  const bool wasWidened = restoringBackup && !HasRoomForRows(number, record);
  const RecordInFileForm converted(number, record);
  id = (wasWidened ? D4WidenedInsert : D4RecordInsert)(number, record, sequence);
  return id != NoRecord;
}
bool UpdateRaw(Register number, void *record, Recid id, std::int32_t sequence = 0) {
  ++storeCount;
  const RecordInFileForm converted(number, record);
  return RecordIDUpdate(number, id, record, sequence);
}
bool DeleteRaw(Register number, const void *record, Recid id) {
  ++storeCount;
  if (!DescribeRecord(number).simple) return D4RecordIDDelete(number, id);
  const RecordInFileForm converted(number, const_cast<void *>(record)); // its destructor restores the record
  return D4RecordDeleteInKeys(number, record);
}

// Deletes the record and the note that is attached to it. Nobody could open the note any more, as no other record ever
// gets this id.
bool DeleteWithNote(Register number, const void *record, Recid id) {
  if (!DeleteRaw(number, record, id)) return false;
  if (auto note = Find<AttachedVc>(number, id)) DeleteRaw(AttachedVc::number, note.buffer(), note.id);
  return true;
}

int InsertWithRules(Register number, void *record, Recid &id) {
  BeforeRecordInsert(number, record);
  StampUser(number, record);
  if (!InsertRaw(number, record, id)) return NotStored();
  AfterRecordInsert(number, record, id);
  return 0;
}

} // namespace

bool HasRoomForRows(Register number, const void *record) {
  const int offset = DescribeRecord(number).handleOffset;
  Handle rows;
  if (offset >= 0) std::memcpy(&rows, static_cast<const std::byte *>(record) + offset, sizeof rows);
  return M4GetHandleSize(rows) <= LargestRowData;
}

std::string RowsThatFit(Register number) {
  const auto &rows = DescribeRecord(number).rows;
  return rows && rows->size > 0
             ? GetLangText(texts::RecordRows::SoManyFit).str() + std::to_string(LargestRowData / rows->size)
             : "";
}

void TellClientWhyNotStored() {
  if (ServingClient()) ShowErrorMessage(msg::NotStored, D4LastFailure());
}

int LocalCalls::insert(Register number, void *record, Recid &id) {
  const int result = InOneHold(number, record, [&] {
    if (EachUserHasHisOwn(number)) StampUser(number, record);
    if (OnRecordInsertCheck(number, record)) return KeyIsTaken();
    if (const int error = ValidateRecord(number, record, nullptr)) return error;
    if (!HasRoomForRows(number, record)) return RowsDoNotFit(number);
    return InsertWithRules(number, record, id);
  });
  if (result != 0) id = NoRecord;
  return result;
}

int LocalCalls::update(Register number, void *record, void *stored, Recid &id) {
  // Business rules and jobs always store inside a database transaction. Without one, it is the user who stores the
  // record from its window.
  const bool isEditors = !HoldIsOpen();
  bool wasLocked = false, isMerged = false;
  const int result = InOneHold(number, record, [&] {
    if (!readById(number, id, stored)) return NotStored(msg::RecordDeleted);
    if (BelongsToOther(number, stored)) return NotStored();
    if (EachUserHasHisOwn(number)) StampUser(number, record);
    KeepData(number, id, record);
    if (const GivenRecord *given = isEditors ? FindGiven(number, id) : nullptr) {
      given->takeOverChanges(stored, record);
      isMerged = true;
    }
    KeepFieldsOnUpdate(number, stored, record);
    if (const int error = ValidateRecord(number, record, stored)) return error;
    if (TakesKeyOfAnother(number, record, stored, id)) return KeyIsTaken();
    // Refuses rows that are too large. If the stored rows are too large already, the record can still be changed: a new
    // version of the program may have added fields to its rows.
    if (!HasRoomForRows(number, record) && HasRoomForRows(number, stored)) return RowsDoNotFit(number);
    // Unlocks the record before the business rules run, as some of them ignore locked records.
    wasLocked = isEditors && RemoveRecordLock(number, id);
    BeforeRecordUpdate(number, record, stored, id);
    if (!UpdateRaw(number, record, id)) return NotStored();
    AfterRecordUpdate(number, record, stored, id);
    return 0;
  });
  // If the record was not stored, the user keeps his lock on it and can correct it.
  if (result != 0) {
    if (wasLocked) AddRecordLock(number, id);
    // `record` now includes the changes of other users. Only what differs from `stored` is this user's own change.
    if (isMerged) RememberGiven(number, id, stored);
  }
  return result;
}

// Reads the record again before the rules see it, as the caller may have changed it in memory.
void LocalCalls::remove(Register number, void *record, Recid &id) {
  const OwnBreak own;
  const DbUpdate hold;
  const std::string_view key = MainKeyName(number);
  Found here;
  {
    const RecordInFileForm converted(number, record);
    here = D4KeySearch(number, key, record, 0, true, Search::forward);
  }
  if (here.id == NoRecord || here.id != id) return;
  readNth(number, key, here.position, record, id);
  if (BelongsToOther(number, record) || !MayDeleteRecord(number, record, true)) return;
  OnRecordDelete(number, record);
  if (!DeleteWithNote(number, record, id)) return;
  if (!readNth(number, key, std::min(here.position, D4KeyCount(number, key)), record, id)) ClearRecord(number, record);
}

void LocalCalls::store(Register number, void *record, bool update, Recid &id) {
  if (update) {
    UpdateRaw(number, record, id);
  } else {
    StampUser(number, record);
    InsertRaw(number, record, id);
  }
}

void LocalCalls::makeNew(Register number, void *record) {
  ClearRecord(number, record);
  SetNewRecordDefaults(number, record);
}
void LocalCalls::duplicate(Register number, void *record) { ResetDuplicatedRecord(number, record); }

// Refuses dates that do not exist. Windows and text files never send any, but other programs in the network may.
static int CheckDays(const BlockDesc &block, const void *data, std::int32_t size) {
  const auto &fields = block.fixed() ? block.fields : block.rows->fields;
  for (int row = 0; (row + 1) * block.size <= size; row++)
    for (const FieldDesc &field : fields) {
      if (field.type != ftDate) continue;
      tLongDate day;
      std::memcpy(&day, static_cast<const std::byte *>(data) + row * block.size + field.offset, sizeof day);
      const bool exists = day.year > 0 && day.month >= 1 && day.month <= 12 && day.day >= 1 &&
                          day.day <= DaysInMonth(day.year, day.month);
      if (exists || day == tLongDate()) continue;
      const int message = texts::RefusedSettings::NoSuchDay;
      return block.fixed() ? SetFieldError(message, {}, field.offset) : SetCellError(message, {}, 0, row, field.offset);
    }
  return 0;
}

// Stores a settings block from the window that has edited it. The window sends all fields. Those that its user has not
// changed keep their stored values, as the program may have updated them meanwhile.
static int StoreEdited(LocalCalls &calls, BlockNumber number, void *data, std::int32_t size) {
  if (OthersKeepSettings(number)) return NotStored();
  std::string merged(static_cast<const char *>(data), size);
  if (const GivenSettings *given = FindGivenSettings(number)) {
    const OwnedHandle stored(calls.readBlock(number));
    merged = given->withChanges(BytesOf(stored.get()), merged);
  }
  const int error = calls.storeBlock(number, merged.data(), std::ssize(merged), SettingsStore::byRules);
  if (error == 0 && std::ssize(merged) == size) merged.copy(static_cast<char *>(data), size);
  if (error == 0) RemoveRegisterLock(number);
  return error;
}

int LocalCalls::storeBlock(BlockNumber number, void *data, std::int32_t size, SettingsStore how) {
  const BlockDesc *desc = FindBlockDesc(number);
  if (!desc) return NotStored();
  if (how == SettingsStore::byEditor) return StoreEdited(*this, number, data, size);
  const bool checked = how == SettingsStore::byRules;
  std::byte noRows;
  if (!data) data = &noRows;
  if (checked) {
    if (const int error = CheckDays(*desc, data, size)) return error;
    if (const int error = CheckBlockBeforeSave(number, data, size)) return error;
  }
  BeginDbUpdate();
  if (checked) BeforeBlockSave(number, data, size);
  bool isStored;
  {
    const BlockInFileForm converted(*desc, data, size);
    isStored = D4BlockStore(number, data, size);
  }
  if (isStored) CacheBlock(number, data, size);
  if (isStored && checked) AfterBlockSave(number, data, size);
  return EndDbUpdate() && isStored ? 0 : NotStored();
}

// ---- only where the database is open here -------------------------------------------------------------------------

namespace {

bool IsHere() {
  if (IsClient()) M4ErrorLogged("DB Call when in client");
  return !IsClient();
}

} // namespace

bool InsertRecordUnchecked(Register number, void *record, Recid *id) {
  Recid stored = NoRecord;
  const bool done = IsHere() && InOneHold(number, record, [&] { return InsertWithRules(number, record, stored); }) == 0;
  if (id) *id = done ? stored : NoRecord;
  return done;
}

bool InsertOrUpdateRecord(Register number, void *record, bool updateExisting, Recid *id) {
  if (!IsHere()) return false;
  Recid stored = NoRecord;
  const bool exists = RecordExists(number, record, &stored);
  const bool done = (!exists || updateExisting) && [&] {
    if (exists) return UpdateRaw(number, record, stored);
    StampUser(number, record);
    return InsertRaw(number, record, stored);
  }();
  if (id) *id = stored;
  return done;
}

void DeleteRecordById(Register number, const void *record, Recid id) {
  if (!IsHere()) return;
  const DbUpdate hold;
  OnRecordDelete(number, record);
  DeleteWithNote(number, record, id);
}

void DeleteRecordByIdRaw(Register number, Recid id) {
  ++storeCount;
  if (IsHere()) D4RecordIDDelete(number, id);
}

void DeleteAllRecords(Register number) {
  if (!IsHere()) return;
  const DbUpdate hold;
  const RecordBuffer record(number);
  Recid id = NoRecord;
  do ResetRecordRows(number, record.get());
  while (ReadNthRecord(number, 1, record.get(), &id) && DeleteRaw(number, record.get(), id));
}

void StoreImportedRecord(Register number, void *record, const ImportedRecord &how) {
  if (!IsHere()) return;
  if (how.translateCodes) TranslateRecordCodes(number, record);
  if (!MayImportRecord(number, record)) {
    importCounts.refused++;
    return;
  }
  const std::int32_t *serial = SerialNumberIn(number, record);
  numberedHere = serial && *serial <= 0;
  if (!restoringBackup && !(GiveNextNumber(number, record) && AssignSerialNumber(number, record))) {
    importCounts.refused++;
    TellAtImportEnd(msg::NumberSeriesFull);
    return;
  }
  const DbUpdate hold;
  Recid id = NoRecord;
  if (!RecordExists(number, record, &id)) {
    importCounts.added++;
    if (sentByOthers && !NamesUser(number, record)) StampUser(number, record);
    if (!restoringBackup) CompleteImportedRecord(number, record);
    PrepareImportedRecord(number, record);
    if (InsertRaw(number, record, id, how.sequence)) AfterImportStore(number, record, id);
    return;
  }
  const bool isApproved = IsApprovedHere(number, id);
  bool replace = how.overwrite && !isApproved;
  if (how.sequence != 0) {
    const RecordBuffer stored(number);
    ResetRecordRows(number, stored.get());
    std::int32_t sequence = 0;
    D4RecordReadRecid(number, id, stored.get(), &sequence);
    replace = how.sequence > sequence;
  }
  ++(replace ? importCounts.replaced : importCounts.existing);
  if (!replace) return;
  KeepData(number, id, record);
  if (!restoringBackup && !isApproved) CompleteImportedRecord(number, record);
  PrepareImportedRecord(number, record);
  if (UpdateRaw(number, record, id, how.sequence)) AfterImportStore(number, record, id);
}
