// The record calls: every read and every store in the system goes through here.
//
// They work in the same way on a database that is open in this program and, in a client, on that of its server; route.h
// decides between the two. Rules use the typed forms of typed.h, which this header includes at its end:
//
//   if (auto customer = Find<CustVc>(invoice.CustCode)) category = customer->CustCat;
//   for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code)) sum += open->OpenVal;
//
// Code that serves any register (windows, text files, the network) passes a register number and the address of
// a record's buffer. The buffer owns its rows, and a read replaces them. A buffer whose rows are DetachedRows
// is read without rows.
#pragma once

#include "definitions/recid.h"
#include "definitions/record.h"

#include <cstdint>
#include <functional>
#include <string_view>

// ---- finding ------------------------------------------------------------------------------------------------------
// `fields` says how many leading fields of the key are compared, 0 for all. If no record matches, a search without
// `exact` finds the next record in the order of the key (a search back: the one before). An empty key name means the
// main key. If nothing is found, FindRecord and FindRecordByKey clear the record; the searches back leave it as it was.

bool FindRecord(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                     Found *found = nullptr);
bool FindRecordBack(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordBackByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                         Found *found = nullptr);
bool RecordExists(Register number, const void *record, Recid *id = nullptr); // by its whole main key
bool ReadRecordById(Register number, Recid id, void *record);
// For code that reads many records by their ids. Announces a record that will be read after the next one, so that it
// can be fetched from memory meanwhile. This only saves time; walks by key do it by themselves.
void ExpectRecord(Recid id);
// Positions in a key count from 1. False if there is no record at position `n`.
bool ReadNthRecord(Register number, std::int32_t n, void *record, Recid *id = nullptr);
bool ReadNthRecordByKey(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
// Reads without rows, for lists. With `fromEnd`, `n` counts from the last record.
bool ReadNthRecordFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid *id, bool fromEnd);
// Replaces the record in the buffer by the next or previous one, as a window steps through a register. The last record
// has no next one and stays in the buffer; so does the first one when stepping back.
void NextRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});
void PrevRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});

// Walks a key: position -1 begins at the key fields in the buffer, every further call reads the next record. `goOn` is
// what the previous call returned, so that a loop ends by itself. If the loop stores records, positions shift; Walk
// (typed.h) allows for that.
bool NextRecord(Register number, void *record, int fields, bool goOn, std::int32_t &position);
bool NextRecordByKey(Register number, std::string_view key, void *record, int fields, bool goOn, std::int32_t &position,
                     Recid *id = nullptr);

std::int32_t CountRecords(Register number);
std::int32_t CountRecordsByKey(Register number, std::string_view key);

// ---- storing ------------------------------------------------------------------------------------------------------
// The rules of the register run around these calls (rules.h). Inserts and updates return 0 when the record was stored,
// else the number of the field that takes the focus. -1: a rule has set `errorPosition` (needs.h).

int InsertRecord(Register number, void *record, Recid &id);
int UpdateRecord(Register number, void *record, Recid &id);
void DeleteRecord(Register number, void *record, Recid &id); // afterwards `record` has the next record, or the last
void NewRecord(Register number, void *record);               // empties it and fills in the register's defaults
void DuplicateRecord(Register number, void *record);         // clears the fields that a copy must not keep

// Stores without rules. A new record still gets the current user's code, if its register has a field for that.
void StoreRecord(Register number, void *record, bool update, Recid &id);

void ClearRecord(Register number, void *record); // empties the record and frees its rows
std::string_view MainKeyName(Register number);   // empty when the register has no main key

// ---- only where the database is open here ---------------------------------------------------------------------------
// These calls need a database that is open in this program. Rules, imports and maintenance use them. A client cannot.

// For postings, whose number is known to be free. Runs the rules before and after the insert, but does not validate.
bool InsertRecordUnchecked(Register number, void *record, Recid *id = nullptr);
// Looks for the record by its main key, and stores it without rules. Returns false if the record exists and
// `updateExisting` is not set.
bool InsertOrUpdateRecord(Register number, void *record, bool updateExisting, Recid *id = nullptr);
// Runs the rule `onDelete`, but does not ask `mayDelete`.
void DeleteRecordById(Register number, const void *record, Recid id);
void DeleteRecordByIdRaw(Register number, Recid id);
void DeleteAllRecords(Register number); // without rules
struct ImportedRecord {
  bool overwrite = false; // replaces a record with the same main key
  bool translateCodes = false;
  std::int32_t sequence = 0; // the `seqnr` of the version, if the file has it: the version with the highest one is kept
};
void StoreImportedRecord(Register number, void *record, const ImportedRecord &how);

// Returns the next free number of a register whose main key ends with a number: the highest one in use between `from`
// and `to`, plus 1. Returns -1 if none is left. Only records that have the same values in the key fields before the
// number count.
std::int32_t NextFreeNumber(Register number, const void *record, std::int32_t from, std::int32_t to);

// ---- locks --------------------------------------------------------------------------------------------------------
// A lock says that a window is editing the record, so that no other window begins to edit it. It does not keep rules
// and jobs from storing the record. Only the session that has the lock can remove it.

bool LockAndReadRecord(Register number, Recid id, void *record);
void UnlockRecord(Register number, Recid id);
bool LockRegister(Register number); // locks a settings block, by its number
void UnlockRegister(Register number);
bool IsRecordLocked(Register number, Recid id); // shows a message if it is; always false in a client

// ---- settings blocks ----------------------------------------------------------------------------------------------

// The cached settings: BlockLoad for a block of one record, BlockRows for a block of rows. The cache owns the memory.
const void *BlockLoad(BlockNumber number);
Handle BlockRows(BlockNumber number);
void *BlockToChange(BlockNumber number); // the cached block, to change it; stored when the database closes
// Copies of the stored settings, which belong to the caller.
void ReadBlock(BlockNumber number, void *buffer, int size);
void ReadBlockHandle(BlockNumber number, Handle &rows);
int StoreBlock(BlockNumber number, void *buffer, int size); // 0, or what the check of the block returned
void StoreBlockHandle(BlockNumber number, Handle rows);     // without any check

// ---- holds: several stores that are committed together or not at all ----------------------------------------------

void BeginDbUpdate();
bool EndDbUpdate(); // the outermost call commits; false: the hold was undone

class DbUpdate {
public:
  DbUpdate() { BeginDbUpdate(); }
  ~DbUpdate() { EndDbUpdate(); }
  DbUpdate(const DbUpdate &) = delete;
  DbUpdate &operator=(const DbUpdate &) = delete;
};

// Runs `work` when the innermost hold ends, whether it is kept or not. Each store has a hold of its own. A check may
// keep results in memory for the rules that run after it. `work` clears them, so that they never reach another store.
void AtEndOfHold(std::function<void()> work);
// Runs `work` as the last part of the outermost hold, so that totals to which many stores add are stored only once. If
// the hold fails, `work` does not run. Call this only inside a hold, and not in a client.
void BeforeCommit(std::function<void()> work);

#include "database/records/typed.h"
