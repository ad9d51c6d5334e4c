// Reads and stores records of any register, whose number is passed as `number`. `record` is the memory of a
// RecordBuffer. In a client, these functions ask the server. To read a record without its rows, call ResetRecordRows
// first.
//
// If the register is known when the program is compiled, use the shorter functions in typed.h:
//
//   if (auto customer = Find<CustVc>(invoice.CustCode)) category = customer->CustCat;
#pragma once

#include "definitions/recid.h"
#include "definitions/record.h"

#include <cstdint>
#include <functional>
#include <string_view>

// ---- finding ------------------------------------------------------------------------------------------------------
// These functions look for a record by a key. The caller fills in the fields of the key in `record`. With `fields` = 1,
// only the first field of the key is compared; with 0, all of them. An empty `key` means the main key.

// Reads the first record whose key fields are equal to those in `record`. If there is none, and `exact` is false, reads
// the next one in the order of the key. If nothing is found, clears `record`.
bool FindRecord(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                     Found *found = nullptr);
// Like FindRecord, but finds the last of several equal records. Without `exact`, reads the previous one if none is
// equal. Does not clear `record` if nothing is found.
bool FindRecordBack(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordBackByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                         Found *found = nullptr);
bool RecordExists(Register number, const void *record, Recid *id = nullptr); // compares all fields of the main key
bool ReadRecordById(Register number, Recid id, void *record);
// Saves time if it is called some time before ReadRecordById: the processor loads the record into its cache meanwhile.
void ExpectRecord(Recid id);
// Reads the `n`th record in the order of the key, from 1. Returns false if there are fewer records.
bool ReadNthRecord(Register number, std::int32_t n, void *record, Recid *id = nullptr);
bool ReadNthRecordByKey(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
// Reads the record's own fields, but not its rows. With `fromEnd`, `n` counts from the last record.
bool ReadNthRecordFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid *id, bool fromEnd);
// Replaces the record in the buffer by the next or previous one, as a window steps through a register. The last record
// has no next one and stays in the buffer; so does the first one when stepping back.
void NextRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});
void PrevRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});

// Reads the next record in the order of a key. Returns false after the last one. If `position` is -1, reads the first
// record whose key is not below the values in `record`.
//
//   std::int32_t position = -1;
//   while (NextRecord(number, record, fields, true, position)) ...
//
// Such a loop must not store records, as `position` could then be wrong. Loops with Walk (typed.h) may store them.
bool NextRecord(Register number, void *record, int fields, bool goOn, std::int32_t &position);
bool NextRecordByKey(Register number, std::string_view key, void *record, int fields, bool goOn, std::int32_t &position,
                     Recid *id = nullptr);

std::int32_t CountRecords(Register number);
std::int32_t CountRecordsByKey(Register number, std::string_view key);

// ---- storing ------------------------------------------------------------------------------------------------------
// These calls run the business rules of the register (rules.h). InsertRecord and UpdateRecord return 0 if the record
// was stored. Otherwise they return the number of the field that is wrong, or -1: then `errorPosition` names the field
// (needs.h).

int InsertRecord(Register number, void *record, Recid &id);
int UpdateRecord(Register number, void *record, Recid &id);
void DeleteRecord(Register number, void *record, Recid &id); // then reads the next record into `record`
void NewRecord(Register number, void *record);               // empties it and fills in the register's defaults
void DuplicateRecord(Register number, void *record);         // clears the fields that a copy must not keep

// Stores without business rules. A new record still gets the current user's code, if its register has a field for that.
void StoreRecord(Register number, void *record, bool update, Recid &id);

void ClearRecord(Register number, void *record); // empties the record and frees its rows
std::string_view MainKeyName(Register number);   // empty when the register has no main key

// ---- only where the database is open here ---------------------------------------------------------------------------
// For a program that has the database open itself, not for clients. Business rules, imports and maintenance use these
// calls.

// For ledger transactions and other records whose number is known to be free. Runs the business rules `beforeInsert`
// and `afterInsert`, but not `validate`.
bool InsertRecordUnchecked(Register number, void *record, Recid *id = nullptr);
// Looks for the record by its main key, and stores it without business rules. Returns false if the record exists and
// `updateExisting` is not set.
bool InsertOrUpdateRecord(Register number, void *record, bool updateExisting, Recid *id = nullptr);
// Deletes the record even if the business rule `mayDelete` would refuse it. The rule `onDelete` runs.
void DeleteRecordById(Register number, const void *record, Recid id);
void DeleteRecordByIdRaw(Register number, Recid id);
void DeleteAllRecords(Register number); // without business rules
struct ImportedRecord {
  bool overwrite = false; // if there is a record with the same main key, replaces it unless it is approved
  bool translateCodes = false;
  // Tells how new the record is: a higher number was stored later. Only known for records that were saved from a
  // damaged database, otherwise 0.
  std::int32_t sequence = 0;
};
void StoreImportedRecord(Register number, void *record, const ImportedRecord &how);

// Returns a free number for a new record whose main key ends with a number: the highest one in use between `from` and
// `to`, plus 1. -1: none is left.
std::int32_t NextFreeNumber(Register number, const void *record, std::int32_t from, std::int32_t to);

// ---- locks --------------------------------------------------------------------------------------------------------
// A window locks the record that it is editing, so that no other window can edit it. Business rules and jobs can still
// store the record.

bool LockAndReadRecord(Register number, Recid id, void *record);
void UnlockRecord(Register number, Recid id);
bool LockRegister(Register number); // despite its name, locks the settings block with this number
void UnlockRegister(Register number);
bool IsRecordLocked(Register number, Recid id); // shows a message if it is; always false in a client

// ---- settings blocks ----------------------------------------------------------------------------------------------

// The settings in the cache, which owns the memory. BlockRows is for settings that are a list of rows, BlockLoad for
// all others.
const void *BlockLoad(BlockNumber number);
Handle BlockRows(BlockNumber number);
void *BlockToChange(BlockNumber number); // to change settings in the cache; they are stored when the database closes
// Reads stored settings into the caller's memory.
void ReadBlock(BlockNumber number, void *buffer, int size);
void ReadBlockHandle(BlockNumber number, Handle &rows);
int StoreBlock(BlockNumber number, void *buffer, int size); // returns 0, or the error of a business rule
void StoreBlockHandle(BlockNumber number, Handle rows);     // without any check

// ---- database transactions: several stores that are committed together or not at all ------------------------------

void BeginDbUpdate();
bool EndDbUpdate(); // the outermost call commits; false: everything was undone

class DbUpdate {
public:
  DbUpdate() { BeginDbUpdate(); }
  ~DbUpdate() { EndDbUpdate(); }
  DbUpdate(const DbUpdate &) = delete;
  DbUpdate &operator=(const DbUpdate &) = delete;
};

// Runs `work` when the innermost open database transaction ends, whether it is committed or not: to remove temporary
// data, for example.
void AtEndOfHold(std::function<void()> work);
// Runs `work` just before the outermost open database transaction is committed: to store a total that many documents
// have changed, for example. Call this only inside a transaction, and not in a client.
void BeforeCommit(std::function<void()> work);

#include "database/records/typed.h"
