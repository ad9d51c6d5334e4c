// The record calls: every read and every store in the system goes through here.
//
// They work the same way on a database of this program and, as a client, on that of a server; route.h is the one
// place that decides which. Rules use the typed forms of typed.h, which stands at the end:
//
//   if (auto customer = Find<CustVc>(invoice.CustCode)) category = customer->CustCat;
//   for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code)) sum += open->OpenVal;
//
// Code that serves any register (windows, text files, the network) passes a register number and the address of a
// record's buffer. A buffer owns its rows: a read replaces them, and one whose rows are DetachedRows is read without
// them.
#pragma once

#include "definitions/recid.h"
#include "definitions/record.h"

#include <cstdint>
#include <functional>
#include <string_view>

// ---- finding ------------------------------------------------------------------------------------------------------
// `fields` says how many leading fields of the key are compared, 0 for all. Without `exact` the next record in order
// serves too (searching back: the one before). An empty key name means the main key. A search that finds nothing
// clears the record; a search back leaves it as it was.

bool FindRecord(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                     Found *found = nullptr);
bool FindRecordBack(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordBackByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                         Found *found = nullptr);
bool RecordExists(Register number, const void *record, Recid *id = nullptr); // by its whole main key
bool ReadRecordById(Register number, Recid id, void *record);
// For who reads many by their ids: this one comes after the next. It only saves time; walks by key do it by themselves.
void ExpectRecord(Recid id);
// From 1; past either end there is none.
bool ReadNthRecord(Register number, std::int32_t n, void *record, Recid *id = nullptr);
bool ReadNthRecordByKey(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
// Without rows, for lists; `fromEnd` counts from the last record.
bool ReadNthRecordFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid *id, bool fromEnd);
// The neighbours of the record in the buffer, as a window steps through a register. At an end it stays there.
void NextRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});
void PrevRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});

// Walks a key: position -1 begins at the key fields in the buffer, every further call reads the next record. `goOn`
// is the answer of the call before, so that a loop ends by itself. Stores in the loop shift the places; Walk
// (typed.h) minds that.
bool NextRecord(Register number, void *record, int fields, bool goOn, std::int32_t &position);
bool NextRecordByKey(Register number, std::string_view key, void *record, int fields, bool goOn, std::int32_t &position,
                     Recid *id = nullptr);

std::int32_t CountRecords(Register number);
std::int32_t CountRecordsByKey(Register number, std::string_view key);

// ---- storing ------------------------------------------------------------------------------------------------------
// The rules run around these (rules.h). The answer is 0 when stored, else the number of the field that takes the
// focus, or -1 when the rules recorded a field or cell of their own.

int InsertRecord(Register number, void *record, Recid &id);
int UpdateRecord(Register number, void *record, Recid &id);
void DeleteRecord(Register number, void *record, Recid &id); // afterwards: the record that took its place
void NewRecord(Register number, void *record);               // emptied, with the register's defaults
void DuplicateRecord(Register number, void *record);         // takes away what a copy must not keep

// Without rules. A new record gets the user's code in the field that its register has for it.
void StoreRecord(Register number, void *record, bool update, Recid &id);

void ClearRecord(Register number, void *record); // emptied; its rows are freed
std::string_view MainKeyName(Register number);   // empty when the register has no main key

// ---- only where the database is open here ---------------------------------------------------------------------------
// For rules, imports and maintenance, which run there.

// For postings, whose number is known to be free: no validation, but the rules before and after the insert.
bool InsertRecordUnchecked(Register number, void *record, Recid *id = nullptr);
// By the main key, without rules. False: the record exists and is left alone.
bool InsertOrUpdateRecord(Register number, void *record, bool updateExisting, Recid *id = nullptr);
// With `onDelete`, but without asking whether it may be deleted.
void DeleteRecordById(Register number, const void *record, Recid id);
void DeleteRecordByIdRaw(Register number, Recid id);
void DeleteAllRecords(Register number); // without rules
struct ImportedRecord {
  bool overwrite = false; // replaces a record with the same main key
  bool translateCodes = false;
  std::int32_t sequence = 0; // its place among all versions, when the text tells it: the newest one stays
};
void StoreImportedRecord(Register number, void *record, const ImportedRecord &how);

// The next free number of a register, as its main key ends with one: the highest between `from` and `to` plus 1, -1
// when there is none left. Only records that equal this one in the fields before the number count.
std::int32_t NextFreeNumber(Register number, const void *record, std::int32_t from, std::int32_t to);

// ---- locks --------------------------------------------------------------------------------------------------------
// A locked record is being edited in a window: nobody else begins to. Locks stop no store, and unlocking serves
// whoever asks.

bool LockAndReadRecord(Register number, Recid id, void *record);
void UnlockRecord(Register number, Recid id);
bool LockRegister(Register number); // settings blocks, by their number
void UnlockRegister(Register number);
bool IsRecordLocked(Register number, Recid id); // tells the user so; never in a client

// ---- settings blocks ----------------------------------------------------------------------------------------------

// The block as it is cached; for a block of rows, their Handle. It belongs to the cache.
const void *BlockLoad(BlockNumber number);
Handle BlockRows(BlockNumber number);
void *BlockToChange(BlockNumber number); // the same place; it is stored when the database closes
// Copies, as they are stored.
void ReadBlock(BlockNumber number, void *buffer, int size);
void ReadBlockHandle(BlockNumber number, Handle &rows);
int StoreBlock(BlockNumber number, void *buffer, int size); // 0, or what the check of the block answered
void StoreBlockHandle(BlockNumber number, Handle rows);     // unchecked

// ---- several stores as one ----------------------------------------------------------------------------------------

void BeginDbUpdate();
bool EndDbUpdate(); // the outermost one commits; false when nothing of it was kept

class DbUpdate {
public:
  DbUpdate() { BeginDbUpdate(); }
  ~DbUpdate() { EndDbUpdate(); }
  DbUpdate(const DbUpdate &) = delete;
  DbUpdate &operator=(const DbUpdate &) = delete;
};

// Work for the end of the innermost hold, kept or not. Each store has a hold of its own, so what its check worked out for
// the rules that follow is let go here, and never reaches another store.
void AtEndOfHold(std::function<void()> work);
// Work for the end of the outermost one, as its last part: totals that many stores add to are stored once. It is dropped
// with the rest when that fails. Only inside a hold, where the database is open.
void BeforeCommit(std::function<void()> work);

#include "database/records/typed.h"
