// The database: all records, keys and settings of a company in one file.
//
// A change is written to sectors that the last committed state does not use. The headers, which lead to the new state,
// are written last. So the file always opens in a committed state, whenever the program or the machine stopped.
// docs/database-file.md describes the file, sectors.h how a commit is done.
//
// Only database/records calls these functions; all other code uses database/records/records.h. Records are passed in
// the byte order of the file (ConvertRecordByteOrder).
//
// If a change cannot be done (the file is full, the disk fails, the file contradicts itself), the call shows a message
// and returns false. Then the whole database transaction is undone: the file is as it was before, later calls in the
// transaction change nothing, and its end returns false, too.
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
// Returns 0, or a number such as CannotOpen above or IsReadOnly in damage.h.
int D4OpenDatabase(const std::filesystem::path &file);
void D4CloseDatabase();
bool D4DatabaseIsOpen();
std::int64_t D4FileSize();
std::int64_t D4SectorsRead(); // sectors read since the file was opened, including those from the cache; for benchmarks
// True if the file comes from a machine with another byte order than this one. Then the numbers and the characters in
// its records have to be converted (definitions/convert.h).
extern bool foreignFile;

// The number of the company whose database is open, which is stored with every record. In a new database it is 1; an
// import may set another number.
extern std::int16_t compnr;

// ---- holds -----------------------------------------------------------------------------------------------------
// D4DiskHold begins a database transaction, called a "hold": its changes are committed together or not at all. Holds
// can be nested: only the end of the outermost one commits. A call that changes something outside a hold is a hold of
// its own.

void D4DiskHold();
bool D4DiskFlush();               // ends the transaction; false if its changes were undone
std::string_view D4LastFailure(); // the message of the latest failure

// Runs `work` at the end of the database transaction, just before it is committed. So a total that many changes add to
// is stored only once. If the transaction fails, `work` does not run. Call this only between D4DiskHold and
// D4DiskFlush.
void D4BeforeCommit(std::function<void()> work);

class DiskHold {
public:
  DiskHold() { D4DiskHold(); }
  ~DiskHold() { D4DiskFlush(); }
  DiskHold(const DiskHold &) = delete;
  DiskHold &operator=(const DiskHold &) = delete;
};

// A commit mostly waits for the disk, and several commits can share one wait. While an object of this class exists,
// commits do not wait. Their changes can be read at once, but are lost if the machine stops before D4SyncCommits or the
// next ordinary commit. Until then no client may be told that its change is stored.
class UnsyncedCommits {
public:
  UnsyncedCommits();
  ~UnsyncedCommits();
  UnsyncedCommits(const UnsyncedCommits &) = delete;
};
bool D4HasUnsyncedCommits();
bool D4SyncCommits(); // false: the disk has failed

// For large imports: after D4SetSafeMode(false) all changes belong to one database transaction, which
// D4SetSafeMode(true) commits.
bool D4SetSafeMode(bool safe);

// ---- records by id -----------------------------------------------------------------------------------------------
// These calls also update the keys of the register. Each time a record is stored, it gets the next higher `seqnr`, so
// this number shows which of two stored copies is newer. An import can pass the `seqnr` that the record had in its old
// file.

// The most bytes that the rows of a record can have. A record with more is refused.
constexpr std::int32_t LargestRowData = 120000;
// When a program update adds fields to the rows of a register, stored rows may grow beyond LargestRowData. They are
// accepted up to this size.
constexpr std::int32_t MostWidenedRows = 8 * LargestRowData;

// Returns NoRecord if the record is refused.
Recid D4RecordInsert(Register number, const void *record, std::int32_t seqnr = 0);
// For program updates: accepts rows up to MostWidenedRows.
Recid D4WidenedInsert(Register number, const void *record, std::int32_t seqnr = 0);
bool RecordIDUpdate(Register number, Recid id, const void *record, std::int32_t seqnr = 0);
bool D4RecordIDDelete(Register number, Recid id);
bool D4RecordDeleteInKeys(Register number, const void *record); // for records without an id: finds them by the main key
// Reads a record into the buffer `record`, and frees the rows that the buffer had. Reads no rows if the rows field of
// the buffer is DetachedRows. `seqnr` gets the sequence number with which the record was stored.
bool D4RecordReadRecid(Register number, Recid id, void *record, std::int32_t *seqnr = nullptr);
std::int32_t D4LastSeqnr(); // the highest `seqnr` so far
// Call this some time before the record is read: the processor then loads it into its cache meanwhile. Loops over the
// records of a key do this by themselves.
void D4ExpectRecord(Recid id);

// In memory, a record has a fixed part and a Handle, which refers to its rows. In the file, the rows follow the fixed
// part. D4RecordImage returns the bytes for the file: the fixed part without the Handle, the length of the rows (-1: no
// rows), and the rows. D4RecordUnpack turns these bytes into a record again.
Handle D4RecordImage(Register number, const void *record);
void D4RecordUnpack(Register number, void *record, const void *image, std::int32_t length);

// ---- keys ----------------------------------------------------------------------------------------------------------
// `fields` says how many leading fields of the key are compared, 0 for all. `forward` finds the first record whose key
// is equal to that of `record` or comes after it, `backward` the last one whose key is equal or comes before. With
// `exact` the compared fields have to be equal.

enum class Search { forward, backward };

Found D4KeySearch(Register number, std::string_view key, const void *record, int fields, bool exact, Search search);
// Does the same as D4KeySearch, and reads the record that was found. If there is none, `record` does not change.
Found D4RecordSearch(Register number, std::string_view key, void *record, int fields, bool exact, Search search);
// Reads the record at position `n` in the order of the key, counted from 1.
bool D4KeyReadNth(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
std::int32_t D4KeyCount(Register number, std::string_view key);
int D4KeyDepth(Register number,
               std::string_view key); // levels of trees that a search passes; for benchmarks

// ---- settings blocks -------------------------------------------------------------------------------------------------

bool D4BlockStore(BlockNumber number, const void *data, std::int32_t size);
std::int32_t D4BlockSize(BlockNumber number); // 0 if the settings were never stored
// Fills the rest of the buffer with zeros if fewer bytes are stored.
void D4BlockRead(BlockNumber number, void *buffer, std::int32_t size);

// ---- views -------------------------------------------------------------------------------------------------------------
// A view is a snapshot of the database: while a view is selected, all functions read the data that was committed when
// it was made. Inside a database transaction they read the newest data all the same, because changes build on it.

struct DVP;
DVP *D4LockServerView();
void D4ReleaseServerView(DVP *view);
// Selects the snapshot that is read from now on; null for the newest state. Returns the one that was selected before.
DVP *D4SelectView(DVP *view);

std::int32_t D4FreeSectors(); // shown in the server's window
std::int32_t D4SnapshotCount();

// ---- damage ------------------------------------------------------------------------------------------------------------

// True after the disk has failed, or if the file was already marked as damaged when it was opened. Then nothing is
// written to the file any more, except that mark.
bool D4Damaged();
// Shows the message and offers to save what can still be read. Then the program ends, unless the user has cancelled the
// saving. A server ends at once with an error code, and makes the offer when it is started again.
void D4DamageStop(std::string_view message);

// A stored copy of a record or of settings that was found in the file. It can be the present one, an older one, or one
// that was deleted.
struct StoredVersion {
  bool isBlock;
  std::int16_t number; // number of the register or of the settings
  std::int16_t compnr;
  std::int32_t seqnr;
  const void *data;
  std::int32_t length;
};
// Calls `found` with every stored copy of a record that can still be read, also old and deleted ones. Looks at every
// sector and uses no tree, as the trees may be damaged. `progress` gets the position in the file and its size, and
// returns false to stop.
void D4RawRecover(const std::function<bool(BlockNumber number, bool isBlock)> &wanted,
                  const std::function<void(const StoredVersion &)> &found,
                  const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
// Counts the sectors that name a next sector outside the file. With `cut`, repairs them: the record or list then ends
// at this sector.
int D4CutLostLinks(bool cut, const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
