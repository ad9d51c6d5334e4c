// The sectors of the open database: which ones are free, and how a commit makes the changes of a hold
// the state of the file.
//
// A hold writes only to sectors that were free. Sectors that it frees keep their content until the hold is committed,
// and longer while a view still reads them. So the state that the headers describe is complete at any moment, and a
// hold is undone by forgetting it.
//
// A commit writes the sectors, waits until they are on the disk, writes the headers, and waits again. A commit that is
// not synced only writes the sectors. The headers then still describe an older state, which a view keeps complete.
#pragma once

#include "database/engine/state.h"

#include <filesystem>

// The state that all calls work on: the newest one inside a hold, else that of the selected view.
DVP &State();
inline DbHeader &Header() { return State().header; }

// Addresses are valid until the next call that touches a sector.
const std::uint8_t *ReadSector(Sector sector);
// Reads data that is needed once, sector after sector. It comes straight from the file and in larger pieces, so that
// the cache is left to the trees. `wanted` is how many bytes of data the caller expects to read from there on.
const std::uint8_t *ReadData(Sector sector, std::int32_t wanted);
// These announce what is read soon, so that it is fetched from memory while the program goes on. In a large database
// most of the time is spent waiting for memory.
void ExpectSector(Sector sector);
void ExpectData(Sector sector, std::int32_t wanted);
Sector TakeSector();                     // for what changes again and again, such as a node
Sector TakeDataSector();                 // for what mostly stays, such as a new record
std::uint8_t *FillSector(Sector sector); // for a sector just taken: fills it with zeros, returns it to write into
// Returns the sector, to write into. If it was stored before this hold, a copy is changed instead, and `sector` names
// the copy.
std::uint8_t *ChangeSector(Sector &sector);
void ReleaseSector(Sector sector);

// Whether `bytes` more bytes can be stored. The last part of the file is kept for deletes, which need some sectors
// before they give any back.
bool RoomFor(std::int64_t bytes);
extern Sector largestFile; // tests set a smaller limit

// Returns the same as D4OpenDatabase. After an existing file was opened, ReturnToLastCommit has to be called next.
int OpenSectors(const std::filesystem::path &name, bool make);
void CloseCleanly(); // removes the mark that the file is open, if it was ever written
void CloseSectors();
bool SectorsAreOpen();
File &DatabaseFile();
void EmptyCache(); // call it after the file was written without the cache; not inside a hold

bool Changed(); // whether sectors were written or freed since the last commit
void CommitSectors(bool sync = true);
void SyncSectors();        // waits for the disk, and makes the last commit the state of the file
void ReturnToLastCommit(); // undoes everything since the last commit
void GiveBackRoom();       // cuts the file to its size at the last commit, as the disk may be full
// Writes the headers of the last commit again, with the mark of damage. Does nothing if they have it already.
void MarkDamaged();
