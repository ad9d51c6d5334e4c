// The sectors of the open database: which ones are free, and how what a hold wrote becomes the state of the file.
//
// A hold writes only sectors that it took from the free ones. What it gives up stays as it is until the hold is
// committed, and longer while a view still reads it. So the state that the headers describe is whole at any
// moment, and a hold is undone by forgetting it.
//
// A commit writes the sectors, waits until they are on the disk, writes the headers, and waits again. One that
// is not synced only writes the sectors, and a view of the state that the headers still describe keeps that whole.
#pragma once

#include "database/engine/state.h"

#include <filesystem>

// The state in force: the newest inside a hold, else that of the selected view.
DVP &State();
inline DbHeader &Header() { return State().header; }

// Addresses are valid until the next call that touches a sector.
const std::uint8_t *ReadSector(Sector sector);
// The same for data that is read once, sector after sector: it comes straight from the file in larger pieces, and the
// cache is left to the trees. `wanted` tells how many bytes of data the caller expects from there on.
const std::uint8_t *ReadData(Sector sector, std::int32_t wanted);
// What is read soon comes from memory while the program goes on. A large database waits for nothing as much as for that.
void ExpectSector(Sector sector);
void ExpectData(Sector sector, std::int32_t wanted);
Sector TakeSector();                     // for what changes again and again, such as a node
Sector TakeDataSector();                 // for what mostly stays, such as a new record
std::uint8_t *FillSector(Sector sector); // one just taken: zeros, to write into
// To write into. A sector that was there before this hold is given up, and the change happens in a copy.
std::uint8_t *ChangeSector(Sector &sector);
void ReleaseSector(Sector sector);

// Whether so many bytes can be stored. The last part of the file is kept for deletes, which need some sectors
// before they give any back.
bool RoomFor(std::int64_t bytes);
extern Sector largestFile; // tests make it smaller

// The answers are those of D4OpenDatabase. A file that was there before needs ReturnToLastCommit next.
int OpenSectors(const std::filesystem::path &name, bool make);
void CloseCleanly(); // takes back the mark that a program has the file open, when it was ever written
void CloseSectors();
bool SectorsAreOpen();
File &DatabaseFile();
void EmptyCache(); // after the file was changed past it; outside holds

bool Changed(); // something was written or given up since the last commit
void CommitSectors(bool sync = true);
void SyncSectors();        // makes the last commit the state of the file
void ReturnToLastCommit(); // forgets all that was done since
void GiveBackRoom();       // what the file has grown by since: the disk may be full of it
// Writes the headers of the last commit again, with the mark of a damaged file. Nothing when they have it.
void MarkDamaged();
