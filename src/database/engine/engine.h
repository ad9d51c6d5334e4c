// The database: all records, keys and settings blocks of a company in one file.
//
// A change is written to sectors that the last committed state does not use. The headers, which lead to the new state,
// are written last. So the file always opens in a committed state, whenever the program or the machine stopped.
// docs/database-file.md describes the file, sectors.h how a commit is done.
//
// Only the record layer calls these functions; all other code uses database/records/records.h. Records are passed in
// the byte order of the file (ConvertRecordByteOrder).
//
// If a change cannot be done (the file is full, the disk fails, the file contradicts itself), the call shows a message
// and returns false. Then the whole outermost hold around it (see below) is undone: the file is as it was before, the
// rest of the hold changes nothing, and its end returns false, too.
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

// Replaces an existing file. Returns 0, CannotOpen or InUseElsewhere.
int D4CreateDatabase(const std::filesystem::path &file);
int D4OpenDatabase(const std::filesystem::path &file); // returns 0, or one of the numbers above or in damage.h
void D4CloseDatabase();
bool D4DatabaseIsOpen();
std::int64_t D4FileSize();
std::int64_t D4SectorsRead(); // sectors read since the file was opened, also from the cache; for benchmarks
// True if the file was made by a machine with the other byte order and character set. Its records have to be converted
// by definitions/convert.h.
extern bool foreignFile;

// The number of the company whose database is open. It is stored with every record and block. In a new database it is
// 1; an import may set another number.
extern std::int16_t compnr;

// ---- holds -----------------------------------------------------------------------------------------------------
// A hold is a group of changes that are committed together or not at all. Every changing call is a hold of its own.
// Holds nest, and the end of the outermost one commits all changes inside it.

void D4DiskHold();
bool D4DiskFlush();               // ends the hold; false when its changes were undone
std::string_view D4LastFailure(); // why the latest change that failed was undone

// Runs `work` as the last part of the outermost hold, so that totals to which many changes add are stored only once. If
// the hold fails, `work` does not run. Call this only inside a hold.
void D4BeforeCommit(std::function<void()> work);

class DiskHold {
public:
  DiskHold() { D4DiskHold(); }
  ~DiskHold() { D4DiskFlush(); }
  DiskHold(const DiskHold &) = delete;
  DiskHold &operator=(const DiskHold &) = delete;
};

// Most of the time of a commit is spent waiting for the disk, and several commits can share one wait. While an object
// of this class exists, a commit does not wait. Its changes can be read at once, but are lost if the machine stops
// before D4SyncCommits or the next ordinary commit. Until then no client may be told that its change is stored.
class UnsyncedCommits {
public:
  UnsyncedCommits();
  ~UnsyncedCommits();
  UnsyncedCommits(const UnsyncedCommits &) = delete;
};
bool D4HasUnsyncedCommits();
bool D4SyncCommits(); // false: the disk has failed

// For bulk loading: after D4SetSafeMode(false) all changes belong to one hold, which D4SetSafeMode(true) commits.
bool D4SetSafeMode(bool safe);

// ---- records by id -----------------------------------------------------------------------------------------------
// These calls also update all keys of the register. Every stored version gets the next `seqnr`. An import can pass the
// number that the version had in its own file, so that the newest of several versions still has the highest one. Later
// versions count on from there.

// Records whose rows take more bytes are refused.
constexpr std::int32_t LargestRowData = 120000;
// When a register gets new fields, the rows of stored records may grow beyond LargestRowData. They are accepted up to
// this size.
constexpr std::int32_t MostWidenedRows = 8 * LargestRowData;

Recid D4RecordInsert(Register number, const void *record, std::int32_t seqnr = 0);  // NoRecord when refused
Recid D4WidenedInsert(Register number, const void *record, std::int32_t seqnr = 0); // for rows up to MostWidenedRows
bool RecordIDUpdate(Register number, Recid id, const void *record, std::int32_t seqnr = 0);
bool D4RecordIDDelete(Register number, Recid id);
bool D4RecordDeleteInKeys(Register number, const void *record); // for records without an id: finds them by the main key
// Frees the rows that `record` has, and reads the stored ones. If its Handle is DetachedRows, reads only the fixed
// part. `seqnr` gets the number of the version: the later a version was stored, the higher it is.
bool D4RecordReadRecid(Register number, Recid id, void *record, std::int32_t *seqnr = nullptr);
std::int32_t D4LastSeqnr(); // the highest `seqnr` given out
// Announces that the record is read soon, so that it can be fetched from memory meanwhile. Walks by key
// do this by themselves.
void D4ExpectRecord(Recid id);

// The stored form of a record: the fixed part without the Handle, the length of the Handle's data (-1: none), the data.
Handle D4RecordImage(Register number, const void *record);
void D4RecordUnpack(Register number, void *record, const void *image, std::int32_t length);

// ---- keys ----------------------------------------------------------------------------------------------------------
// `fields` says how many leading fields of the key are compared, 0 for all. `forward` finds the first record whose key
// is equal to that of `record` or comes after it, `backward` the last one whose key is equal or comes before. With
// `exact` the compared fields have to be equal.

enum class Search { forward, backward };

Found D4KeySearch(Register number, std::string_view key, const void *record, int fields, bool exact, Search search);
// Searches in the same way, and reads the record into the buffer. If nothing is found, the buffer does not change.
Found D4RecordSearch(Register number, std::string_view key, void *record, int fields, bool exact, Search search);
bool D4KeyReadNth(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr); // n from 1
std::int32_t D4KeyCount(Register number, std::string_view key);
int D4KeyDepth(Register number,
               std::string_view key); // levels that a search passes: of the key's tree, then of the segment tree

// ---- settings blocks -------------------------------------------------------------------------------------------------

bool D4BlockStore(BlockNumber number, const void *data, std::int32_t size);
std::int32_t D4BlockSize(BlockNumber number);                          // 0 when it was never stored
void D4BlockRead(BlockNumber number, void *buffer, std::int32_t size); // bytes that are not stored read as zero

// ---- views -------------------------------------------------------------------------------------------------------------
// A view goes on reading the state that was committed when it was made. Inside a hold all calls read the newest state,
// whatever view is selected, because changes build on it.

struct DVP;
DVP *D4LockServerView();
void D4ReleaseServerView(DVP *view);
DVP *D4SelectView(DVP *view); // null: the newest state. Returns the view that was selected before.

std::int32_t D4FreeSectors(); // for the server status window
std::int32_t D4SnapshotCount();

// ---- damage ------------------------------------------------------------------------------------------------------------

// True after the disk has failed, or if the file was already marked as damaged when it was opened. Then nothing is
// written to the file any more, except that mark.
bool D4Damaged();
// Shows the message, offers the raw data export and ends the program after it; if the user breaks off the export, the
// program goes on. A server ends at once with an error code, and offers the export when it is started again.
void D4DamageStop(std::string_view message);

// A version of a record or block as it still lies in the file, in use or not.
struct StoredVersion {
  bool isBlock;
  std::int16_t number; // of the register or block
  std::int16_t compnr;
  std::int32_t seqnr;
  const void *data;
  std::int32_t length;
};
// Calls `found` with every version that can still be read. It looks at every sector and uses no tree, as these may be
// damaged. `progress` gets the position in the file and its size, and returns false to stop.
void D4RawRecover(const std::function<bool(BlockNumber number, bool isBlock)> &wanted,
                  const std::function<void(const StoredVersion &)> &found,
                  const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
// Counts the links that lead out of the file. With `cut`, also ends the chains at these links.
int D4CutLostLinks(bool cut, const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
