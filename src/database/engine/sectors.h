// Finds free sectors in the database file, and commits changes.
//
// A change is written to free sectors, so the old data stays in the file. The headers of the file are written last,
// when the new data is on the disk: from then on, they lead to the new data. If the power fails before that, the
// database is as it was before the change. To undo a change, the program only has to forget it.
#pragma once

#include "database/engine/state.h"

#include <filesystem>

// Returns the selected snapshot of the database. If none is selected, and always inside a database transaction, returns
// the newest state.
DVP &State();
inline DbHeader &Header() { return State().header; }

// The address is valid until a sector is read or changed again.
const std::uint8_t *ReadSector(Sector sector);
// Reads a sector of a record, usually without adding it to the cache. With `wanted` = 2000, several sectors are read at
// once, as the caller needs 2000 bytes of the record.
const std::uint8_t *ReadData(Sector sector, std::int32_t wanted);
// Call these some time before the sector is read: the processor loads it into its cache meanwhile. In a large database,
// most of the time is spent waiting for memory.
void ExpectSector(Sector sector);
void ExpectData(Sector sector, std::int32_t wanted);
// Takes a free sector for data that changes often, such as a node of a tree. Such sectors lie side by side, which makes
// writing faster.
Sector TakeSector();
// Takes a free sector for data that seldom changes, such as most records. It may lie anywhere in the file.
Sector TakeDataSector();
std::uint8_t *FillSector(Sector sector); // fills a new sector with zeros, and returns its address
// Returns the address of the sector, for the caller to change it. If the sector belongs to the committed state, it is
// first copied to a free sector, and `sector` is set to the position of the copy.
std::uint8_t *ChangeSector(Sector &sector);
void ReleaseSector(Sector sector);

// Whether a record of `bytes` bytes still fits into the file. The last 4 MB are kept for deletes, which need some
// sectors before they free any.
bool RoomFor(std::int64_t bytes);
extern Sector largestFile; // tests set a smaller limit

// Opens or creates the database file. Returns 0, or a number that tells why this failed, such as CannotOpen (engine.h).
// After opening an existing file, call ReturnToLastCommit.
int OpenSectors(const std::filesystem::path &name, bool make);
void CloseCleanly(); // marks the file as properly closed
void CloseSectors();
bool SectorsAreOpen();
File &DatabaseFile();
void EmptyCache(); // call this after writing to the file directly, but not inside a database transaction

bool Changed(); // whether the running transaction has used or freed sectors
void CommitSectors(bool sync = true);
void SyncSectors();        // waits until all commits so far are on the disk
void ReturnToLastCommit(); // undoes everything since the last commit
void GiveBackRoom();       // cuts off what an undone transaction has added to the file
// Marks the file as damaged, without committing any change.
void MarkDamaged();
