// The record calls: every read and every store in the system goes through here.
//
// They work the same way on a database of this program and, as a client, on that of a server; the one place
// that decides which is route.h. A record is passed as the address of its buffer, or typed, through Record<T>
// and the templates at the end.
#pragma once

#include "database/engine/recid.h"
#include "definitions/record.h"

#include <cstdint>
#include <string_view>

// ---- finding -------------------------------------------------------------------------------------------------
// `fields` says how many leading fields of the key are compared, 0 for all. Without `exact` the next record in
// order serves too (searching back: the one before). An empty key name means the main key.

bool FindRecord(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordByKey(Register number, std::string_view key, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordBack(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordBackByKey(Register number, std::string_view key, void *record, int fields, bool exact, Found *found = nullptr);
bool RecordExists(Register number, const void *record, Recid *id = nullptr); // by its whole main key
bool ReadRecordById(Register number, Recid id, void *record);
bool ReadNthRecord(Register number, std::int32_t n, void *record, Recid *id = nullptr);
bool ReadNthRecordByKey(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
bool ReadNthRecordFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid *id, bool fromEnd);
// The neighbours of the record in the buffer, as a window steps through a register.
void NextRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});
void PrevRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});

// Walks a key: position -1 begins at the key fields in the buffer, every further call reads the next record.
// `goOn` is the answer of the call before, so that a loop ends by itself.
bool NextRecord(Register number, void *record, int fields, bool goOn, std::int32_t &position);
bool NextRecordByKey(Register number, std::string_view key, void *record, int fields, bool goOn, std::int32_t &position, Recid *id = nullptr);

std::int32_t CountRecords(Register number);
std::int32_t CountRecordsByKey(Register number, std::string_view key);

// ---- storing ---------------------------------------------------------------------------------------------------
// The rules run around these. The answer is 0 when stored, else the number of the field that takes the focus,
// or -1 when the rules recorded a field or cell of their own.

int InsertRecord(Register number, void *record, Recid &id);
int UpdateRecord(Register number, void *record, Recid &id);
void DeleteRecord(Register number, void *record, Recid &id); // afterwards: the record that took its place
void NewRecord(Register number, void *record);               // emptied, with the register's defaults
void DuplicateRecord(Register number, void *record);

// Without rules.
void StoreRecord(Register number, void *record, bool update, Recid &id);

// ---- locks -----------------------------------------------------------------------------------------------------

bool LockAndReadRecord(Register number, Recid id, void *record);
void UnlockRecord(Register number, Recid id);
bool LockRegister(Register number); // also settings blocks, by their number
void UnlockRegister(Register number);

// ---- settings blocks -------------------------------------------------------------------------------------------

// The block as it is cached; for a block of rows, their Handle. It belongs to the cache.
const void *BlockLoad(BlockNumber number);
Handle BlockRows(BlockNumber number);
void ReadBlock(BlockNumber number, void *buffer, int size);
void ReadBlockHandle(BlockNumber number, Handle &rows);
int StoreBlock(BlockNumber number, void *buffer, int size); // 0, or the number of the message that refused it
void StoreBlockHandle(BlockNumber number, Handle rows);

// ---- several stores as one -------------------------------------------------------------------------------------

void BeginDbUpdate();
void EndDbUpdate(); // the outermost one commits

class DbUpdate {
public:
  DbUpdate() { BeginDbUpdate(); }
  ~DbUpdate() { EndDbUpdate(); }
  DbUpdate(const DbUpdate &) = delete;
  DbUpdate &operator=(const DbUpdate &) = delete;
};

// ---- typed -----------------------------------------------------------------------------------------------------

template <class T> bool FindRecord(Record<T> &record, int fields = 0, bool exact = true, Found *found = nullptr) {
  return FindRecord(T::number, record.buffer(), fields, exact, found);
}

// All records in the order of a key, from the key fields of `from` on:
//   for (auto &invoice : Records<InvoiceVc>("CustCode", from)) ...
// Stops by itself when the user breaks off. (walk.h)

// The settings of a block that holds one record: Settings<SalesAccBlock>().ARAcc
template <class T> const T &Settings() { return *static_cast<const T *>(BlockLoad(T::number)); }
// The rows of a block that holds many.
template <class T> std::span<const T> SettingsRows() { return HandleItems<const T>(BlockRows(T::number)); }
