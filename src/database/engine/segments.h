// A segment is a record, a settings block or an index in the database file. It keeps its number for life, although each
// change moves it to other sectors. The number of a record is its id.
//
// A tree leads from the number to the first sector of the segment. A number is never used again, so new ones always
// come at the end of the tree.
#pragma once

#include "database/engine/state.h"

#include <functional>

void MakeSegments(); // call this once, for a new database

std::int32_t AddSegment(Sector first);
Sector FindSegment(std::int32_t number); // NoSector if there is no such number
// Calls `use` for all records, settings and indexes, in the order of their numbers. Throws a Failure if the file is
// damaged.
void ForEachSegment(const std::function<void(std::int32_t number, Sector first)> &use);
// Call this some time before the record is read: the processor then loads its first `size` bytes meanwhile.
void ExpectSegment(std::int32_t number, std::int32_t size);
void MoveSegment(std::int32_t number, Sector first);
void RemoveSegment(std::int32_t number);
