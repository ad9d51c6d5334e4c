// The calls that read and store records. The whole program uses them.
//
// They work in the same way in a program that has the database open itself and in a client, where they ask the server
// (route.h). Business rules use the typed forms in typed.h, which this header includes at its end:
//
//   if (auto customer = Find<CustVc>(invoice.CustCode)) category = customer->CustCat;
//   for (auto &open : Walk(OpenInvVc::By::CustCode, customer.Code)) sum += open->OpenVal;
//
// Code that serves any register (windows, text files, the network) passes a register number and the address of a
// record's buffer. The buffer owns the rows of its record, and each read replaces them. To read a record without its
// rows, call ResetRecordRows for the buffer first.
#pragma once

#include "definitions/recid.h"
#include "definitions/record.h"

#include <cstdint>
#include <functional>
#include <string_view>

// ---- finding ------------------------------------------------------------------------------------------------------
// These calls compare the first `fields` fields of the key with those in `record`; 0 compares all. An empty `key` means
// the main key. If no record matches and `exact` is false, they read the next record in the order of the key, and the
// calls with `Back` the one before. If nothing is found, FindRecord and FindRecordByKey clear `record`.

bool FindRecord(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                     Found *found = nullptr);
bool FindRecordBack(Register number, void *record, int fields, bool exact, Found *found = nullptr);
bool FindRecordBackByKey(Register number, std::string_view key, void *record, int fields, bool exact,
                         Found *found = nullptr);
bool RecordExists(Register number, const void *record, Recid *id = nullptr); // compares all fields of the main key
bool ReadRecordById(Register number, Recid id, void *record);
// Saves time for code that reads many records by their ids. Call it with the id of a record that will be read soon: the
// processor then loads the record into its cache while the program works on others. Loops with Walk do this by
// themselves.
void ExpectRecord(Recid id);
// Reads the `n`th record in the order of the key, from 1. Returns false if there are fewer records.
bool ReadNthRecord(Register number, std::int32_t n, void *record, Recid *id = nullptr);
bool ReadNthRecordByKey(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
// Reads without rows, for lists. With `fromEnd`, `n` counts from the last record.
bool ReadNthRecordFromEnd(Register number, std::string_view key, std::int32_t n, void *record, Recid *id, bool fromEnd);
// Replaces the record in the buffer by the next or previous one, as a window steps through a register. The last record
// has no next one and stays in the buffer; so does the first one when stepping back.
void NextRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});
void PrevRecordFrom(Register number, void *record, Recid &id, std::string_view key = {});

// Reads records one after the other, in the order of a key. Set `position` to -1 for the first call, which finds the
// record whose key fields are in the buffer, or the next one after it. Each further call reads the next record. Pass
// the last result as `goOn`: after false, all calls return false. If the loop stores records, use Walk (typed.h)
// instead, as positions change.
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
  bool overwrite = false; // replaces a record with the same main key
  bool translateCodes = false;
  // The engine numbers the records in the order in which they are stored. This is the number that the file has for the
  // record, or 0. If the company already has the record, the copy with the higher number is kept, as it is newer.
  std::int32_t sequence = 0;
};
void StoreImportedRecord(Register number, void *record, const ImportedRecord &how);

// Returns the next free number for a record whose main key ends with a number: the highest one in use between `from`
// and `to`, plus 1. If the key has other fields before the number, only records with the same values in them are looked
// at. Returns -1 if no number is left.
std::int32_t NextFreeNumber(Register number, const void *record, std::int32_t from, std::int32_t to);

// ---- locks --------------------------------------------------------------------------------------------------------
// A lock says that a window is editing the record, so that no other window begins to edit it. It does not keep rules
// and jobs from storing the record. Only the session that has the lock can remove it.

bool LockAndReadRecord(Register number, Recid id, void *record);
void UnlockRecord(Register number, Recid id);
bool LockRegister(Register number); // locks settings, despite its name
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

// Runs `work` when the innermost database transaction ends, committed or not. Storing a record is such a transaction.
// An example: `validate` keeps the prepared posting in memory for `afterInsert`, and `work` removes it.
void AtEndOfHold(std::function<void()> work);
// Runs `work` just before the outermost database transaction is committed. An example: many documents change a balance,
// which is then stored only once. If the transaction fails, `work` does not run. Call this only inside a database
// transaction, and not in a client.
void BeforeCommit(std::function<void()> work);

#include "database/records/typed.h"
