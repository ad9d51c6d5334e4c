// The sectors of the open database: which ones are free, and how what a hold wrote becomes the state of the file.
//
// A hold writes only sectors that it took from the free ones. What it gives up stays as it is until the hold is
// committed, and longer while a view still reads it. So the state that the headers describe is whole at any
// moment, and a hold is undone by forgetting it.
//
// A commit writes the sectors, waits until they are on the disk, writes the headers, and waits again.
#pragma once

#include "database/engine/state.h"

#include <filesystem>

// The state in force: the newest inside a hold, else that of the selected view.
DVP &State();
inline DbHeader &Header() { return State().header; }

const std::uint8_t *ReadSector(Sector sector); // valid until the next call that touches a sector
Sector TakeSector();
void WriteSector(Sector sector, const SectorData &data); // one that this hold took
void ReleaseSector(Sector sector);
bool TakenNow(Sector sector); // by this hold; it may be written again

// Whether so many bytes can be stored. The last part of the file is kept for deletes, which need some sectors
// before they give any back.
bool RoomFor(std::int64_t bytes);
extern Sector largestFile; // tests make it smaller

int OpenSectors(const std::filesystem::path &name, bool make); // the answers of D4OpenDatabase
void CloseCleanly(); // takes back the mark that a program has the file open, when it was ever written
void CloseSectors();
bool SectorsAreOpen();
File &DatabaseFile();
void EmptyCache(); // after the file was changed past it; outside holds

bool Changed(); // something was written or given up since the last commit
void CommitSectors();
void UndoSectors();
// Writes the headers of the last commit again, with the mark of a damaged file.
void MarkDamaged();
