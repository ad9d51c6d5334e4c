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
// D4DiskHold begins a database transaction, called a "hold". If holds are nested, the end of the outermost one commits.
// Without a hold, each change is committed at once.

void D4DiskHold();
bool D4DiskFlush();               // ends the transaction; false if its changes were undone
std::string_view D4LastFailure(); // the message of the latest failure

// Runs `work` just before the running database transaction is committed: to store a total once, for example, and not
// after each change. Call this only inside a database transaction.
void D4BeforeCommit(std::function<void()> work);

class DiskHold {
public:
  DiskHold() { D4DiskHold(); }
  ~DiskHold() { D4DiskFlush(); }
  DiskHold(const DiskHold &) = delete;
  DiskHold &operator=(const DiskHold &) = delete;
};

// While an object of this class exists, commits do not wait for the disk. D4SyncCommits then waits for all of them at
// once, which saves time.
class UnsyncedCommits {
public:
  UnsyncedCommits();
  ~UnsyncedCommits();
  UnsyncedCommits(const UnsyncedCommits &) = delete;
};
// While this is true, a power failure can undo the last commits. So no client may be told that they are stored.
bool D4HasUnsyncedCommits();
bool D4SyncCommits(); // false: the disk has failed

// For large imports: after D4SetSafeMode(false) all changes belong to one database transaction, which
// D4SetSafeMode(true) commits.
bool D4SetSafeMode(bool safe);

// ---- records by id -----------------------------------------------------------------------------------------------
// Storing a record also updates its keys, and gives it a new sequence number (`seqnr`). A record with a higher number
// was stored later.

// The most bytes that the rows of a record can have. A record with more is refused.
constexpr std::int32_t LargestRowData = 120000;
// When a program update adds fields to the rows of a register, stored rows may grow beyond LargestRowData. They are
// accepted up to this size.
constexpr std::int32_t MostWidenedRows = 8 * LargestRowData;

// Returns NoRecord if the record is refused. Only an import passes `seqnr`: the number that the record had in its old
// file.
Recid D4RecordInsert(Register number, const void *record, std::int32_t seqnr = 0);
// Only for restoring a backup: accepts larger records than D4RecordInsert.
Recid D4WidenedInsert(Register number, const void *record, std::int32_t seqnr = 0);
bool RecordIDUpdate(Register number, Recid id, const void *record, std::int32_t seqnr = 0);
bool D4RecordIDDelete(Register number, Recid id);
// Deletes a record by its main key. For registers that are stored only in their indexes, without record ids.
bool D4RecordDeleteInKeys(Register number, const void *record);
// Reads a record into the buffer `record`, and frees the old rows of the buffer. To read no rows, set the rows field of
// the buffer to DetachedRows before the call.
bool D4RecordReadRecid(Register number, Recid id, void *record, std::int32_t *seqnr = nullptr);
std::int32_t D4LastSeqnr(); // the highest sequence number that a stored record has got so far
// Call this some time before the record is read: the processor then loads it into its cache meanwhile. Loops over the
// records of a key do this by themselves.
void D4ExpectRecord(Recid id);

// In memory, a record refers to its rows by a Handle. In the file, the rows follow its other fields. These functions
// convert between the two.
Handle D4RecordImage(Register number, const void *record);
void D4RecordUnpack(Register number, void *record, const void *image, std::int32_t length);

// ---- keys ----------------------------------------------------------------------------------------------------------
// Each search finds one record by a key:
//   forward   the first record whose key is equal to that of `record` or comes after it
//   backward  the last record whose key is equal or comes before it
//   fields    how many fields of the key are compared, from the first one on; 0: all of them
//   exact     only finds a record whose compared fields are equal

enum class Search { forward, backward };

Found D4KeySearch(Register number, std::string_view key, const void *record, int fields, bool exact, Search search);
// Finds a record by a key, and reads it. If there is none, `record` does not change.
Found D4RecordSearch(Register number, std::string_view key, void *record, int fields, bool exact, Search search);
// Reads the `n`th record in the order of the key, from 1. Returns false if there are fewer records.
bool D4KeyReadNth(Register number, std::string_view key, std::int32_t n, void *record, Recid *id = nullptr);
std::int32_t D4KeyCount(Register number, std::string_view key);
// For benchmarks: returns how many tree nodes are read to find a record by this key.
int D4KeyDepth(Register number, std::string_view key);

// ---- settings blocks -------------------------------------------------------------------------------------------------

bool D4BlockStore(BlockNumber number, const void *data, std::int32_t size);
std::int32_t D4BlockSize(BlockNumber number); // 0 if the settings were never stored
// Fills the rest of the buffer with zeros if fewer bytes are stored.
void D4BlockRead(BlockNumber number, void *buffer, std::int32_t size);

// ---- views -------------------------------------------------------------------------------------------------------------
// A view is a snapshot of the database. All functions read the selected one, except inside a database transaction:
// there they read the newest data.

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
// Shows the message, offers to save what can still be read, and ends the program. If the user cancels the saving, the
// program goes on. A running server ends at once, and offers to save the data when it is started again.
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
// Calls `found` with every copy of a record that can still be read, even old and deleted ones. `progress` returns false
// to stop the search.
void D4RawRecover(const std::function<bool(BlockNumber number, bool isBlock)> &wanted,
                  const std::function<void(const StoredVersion &)> &found,
                  const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
// Counts the sectors that name a next sector outside the file. With `cut`, repairs them: the record or list then ends
// at this sector.
int D4CutLostLinks(bool cut, const std::function<bool(std::int64_t place, std::int64_t size)> &progress);
