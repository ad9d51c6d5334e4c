// The database: all records, keys and settings blocks of a company in one file.
//
// What a change writes goes to sectors that the last committed state does not use, and the header that names
// the new state goes out last. So the file always opens in a state that was committed, whenever the program or
// the machine stopped. docs/database-file.md describes the file, sectors.h how a commit is done.
//
// Only the record layer calls these; everybody else calls database/records/records.h. Records come and go in
// the byte order of the file (ConvertRecordByteOrder).
//
// A changing call that cannot be done (the file is full, the disk fails, the file contradicts itself) tells the
// user why and answers false. Then the whole outermost hold that it stands in is undone: the file is as it was
// before, the rest of the hold changes nothing, and its end answers false too.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"
#include "definitions/recid.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string_view>

// ---- the file ------------------------------------------------------------------------------------------------

constexpr int CannotOpen = 1, InUseElsewhere = 2, OtherVersion = 1555;

int D4CreateDatabase(const std::filesystem::path &file); // replaces what was there; 0, 1 or 2
int D4OpenDatabase(const std::filesystem::path &file);   // 0, 1, 2 or 1555
void D4CloseDatabase();
bool D4DatabaseIsOpen();
std::int64_t D4FileSize();
std::int64_t D4SectorsRead(); // since it was opened, from the cache or the file: what a call costs on any machine
// Made by a machine of the other byte order and character set: its records go through definitions/convert.h.
extern bool foreignFile;

// The company whose database is open. Every record and block stored carries it. A new database gets 1; an
// import may set another.
extern std::int16_t compnr;

// ---- holds -----------------------------------------------------------------------------------------------------
// Every changing call is a hold of its own. Holds nest, and what happens inside the outermost one is committed
// together, when it ends.

void D4DiskHold();
bool D4DiskFlush();               // ends the hold; false when nothing of it was kept
std::string_view D4LastFailure(); // why the latest change that failed was not kept

// Work that becomes the last part of the outermost hold, so that what many changes add to is stored once. It is dropped
// when that hold fails. Only inside one.
void D4BeforeCommit(std::function<void()> work);

class DiskHold {
public:
  DiskHold() { D4DiskHold(); }
  ~DiskHold() { D4DiskFlush(); }
  DiskHold(const DiskHold &) = delete;
  DiskHold &operator=(const DiskHold &) = delete;
};

// Waiting for the disk is most of a commit, and several can wait together. What is committed during the life of one of
// these is the newest state at once, but the file opens with it only after D4SyncCommits, or after the next ordinary
// commit. Until then nobody outside the program may be told of it.
class UnsyncedCommits {
public:
  UnsyncedCommits();
  ~UnsyncedCommits();
  UnsyncedCommits(const UnsyncedCommits &) = delete;
};
bool D4HasUnsyncedCommits();
bool D4SyncCommits(); // false: the disk has failed

// For bulk loading: until it is switched back, everything belongs to one hold.
bool D4SetSafeMode(bool safe);

// ---- records by id -----------------------------------------------------------------------------------------------
// All keys of the register follow. Every version stored gets the next `seqnr`; an import that knows the version's
// own one gives it, so that the newest stays the newest, and later ones count on from the highest.

// Rows that take more are refused.
constexpr std::int32_t LargestRowData = 120000;
// With new fields the rows of a record may have come to take more than a new one can have.
constexpr std::int32_t MostWidenedRows = 8 * LargestRowData;

Recid D4RecordInsert(Register number, const void *record, std::int32_t seqnr = 0);  // NoRecord when refused
Recid D4WidenedInsert(Register number, const void *record, std::int32_t seqnr = 0); // whose rows may take so much
bool RecordIDUpdate(Register number, Recid id, const void *record, std::int32_t seqnr = 0);
bool D4RecordIDDelete(Register number, Recid id);
bool D4RecordDeleteInKeys(Register number, const void *record); // of a register without ids: the one with its main key
// Rows that the buffer has are replaced; with DetachedRows only the fixed part is read. `seqnr` orders all
// versions of records and blocks ever stored.
bool D4RecordReadRecid(Register number, Recid id, void *record, std::int32_t *seqnr = nullptr);
std::int32_t D4LastSeqnr(); // the highest that was given so far
// It is read after the next one, or sooner, and can be on its way from memory meanwhile. Walks by key do so unasked.
void D4ExpectRecord(Recid id);

// The stored form: the fixed part without the Handle, the length of the Handle's data (-1: none), the data.
Handle D4RecordImage(Register number, const void *record);
void D4RecordUnpack(Register number, void *record, const void *image, std::int32_t length);

// ---- keys ----------------------------------------------------------------------------------------------------------
// `fields` says how many leading fields of the key are compared, 0 for all. Forward finds the first record at or
// after the value, backward the last one at or before it; with `exact` only one whose compared fields are equal.

enum class Search { forward, backward };

Found D4KeySearch(Register number, std::string_view key, const void *record, int fields, bool exact, Search search);
// The same, and reads the record into the buffer. Nothing changes when there is none.
Found D4RecordSearch(Register number, std::string_view key, void *record, int fields, bool exact, Search search);
bool D4KeyReadNth(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr); // from 1
std::int32_t D4KeyCount(Register number, std::string_view key);
int D4KeyDepth(Register number,
               std::string_view key); // levels from the key's root to a record: its own, and of the ids

// ---- settings blocks -------------------------------------------------------------------------------------------------

bool D4BlockStore(BlockNumber number, const void *data, std::int32_t size);
std::int32_t D4BlockSize(BlockNumber number);                          // 0 when it was never stored
void D4BlockRead(BlockNumber number, void *buffer, std::int32_t size); // what is not stored reads as zeros

// ---- views -------------------------------------------------------------------------------------------------------------
// A view goes on reading the state that was committed when it was made. Inside a hold everybody reads the newest
// state, whatever view is selected, because changes build on it.

struct DVP;
DVP *D4LockServerView();
void D4ReleaseServerView(DVP *view);
DVP *D4SelectView(DVP *view); // null: the newest state. The answer is the one selected before.

std::int32_t D4FreeSectors(); // for the server status window
std::int32_t D4SnapshotCount();

// ---- damage ------------------------------------------------------------------------------------------------------------

// True from the first failure on: nothing is written any more, and the file is marked.
bool D4Damaged();
// Tells the user, offers the raw export and ends the program, unless he broke off. A server ends at once, with
// an error code, and offers the export when it is started again.
void D4DamageStop(std::string_view message);

// A version of a record or block as it still lies in the file, in use or not.
struct StoredVersion {
  bool isBlock;
  std::int16_t number; // register or block
  std::int16_t compnr;
  std::int32_t seqnr;
  const void *data;
  std::int32_t length;
};
// Hands out every version that can still be read, without trusting anything but the sectors themselves.
// `progress` gets the place and the size of the file and answers false to stop.
void D4RawRecover(const std::function<bool(BlockNumber number, bool isBlock)> &wanted,
                  const std::function<void(const StoredVersion &)> &found,
                  const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
// Counts the links that lead out of the file, and with `cut` ends their chains there.
int D4CutLostLinks(bool cut, const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
