// The sectors of the open database: which ones are free, and how changes are committed.
//
// A database transaction (D4DiskHold) writes only to free sectors. Sectors that it frees keep their content until it is
// committed, and longer while a snapshot still reads them. So the committed state is complete in the file at any
// moment, and to undo a transaction, the program only has to forget it.
//
// A commit writes the sectors, waits until they are on the disk, writes the headers, and waits again. With
// UnsyncedCommits it only writes the sectors. The headers then still describe an older state, whose sectors are kept.
#pragma once

#include "database/engine/state.h"

#include <filesystem>

// The state that all functions read and change: that of the selected snapshot or, inside a database transaction, the
// newest one.
DVP &State();
inline DbHeader &Header() { return State().header; }

// The address is valid until a sector is read or changed again.
const std::uint8_t *ReadSector(Sector sector);
// Reads a sector of a record directly from the file, not through the cache, which is needed for the nodes of trees.
// `wanted` is how many bytes the caller will read from this sector on: neighbouring sectors are read at the same time.
const std::uint8_t *ReadData(Sector sector, std::int32_t wanted);
// Call these some time before the sector is read: the processor loads it into its cache meanwhile. In a large database,
// most of the time is spent waiting for memory.
void ExpectSector(Sector sector);
void ExpectData(Sector sector, std::int32_t wanted);
Sector TakeSector();                     // for data that changes often, such as nodes of trees
Sector TakeDataSector();                 // for data that mostly stays, such as a new record
std::uint8_t *FillSector(Sector sector); // fills a new sector with zeros, and returns its address
// Returns the address of the sector, for the caller to change it. If the sector belongs to the committed state, it is
// first copied to a free sector, and `sector` is set to the position of the copy.
std::uint8_t *ChangeSector(Sector &sector);
void ReleaseSector(Sector sector);

// Whether a record of `bytes` bytes still fits into the file. The last 4 MB are kept for deletes, which need some
// sectors before they free any.
bool RoomFor(std::int64_t bytes);
extern Sector largestFile; // tests set a smaller limit

// Opens or creates the file, and returns the same numbers as D4OpenDatabase. For an existing file, call
// ReturnToLastCommit next.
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
// Marks the file as damaged, in the headers of the last commit. Does nothing if it is marked already.
void MarkDamaged();
