// Segments: a record keeps its number (its id) for life, although each change moves it to other sectors.
//
// A tree leads from the number to the first sector of the record. Settings and indexes have numbers of the same series.
// A number is never used again, so new ones always come at the end of the tree.
#pragma once

#include "database/engine/state.h"

#include <functional>

void MakeSegments(); // in a new database: stores a tree without entries

std::int32_t AddSegment(Sector first);
Sector FindSegment(std::int32_t number); // NoSector if there is no such number
// Calls `use` for all records, settings and indexes, in the order of their numbers. Throws a Failure if the tree is
// damaged.
void ForEachSegment(const std::function<void(std::int32_t number, Sector first)> &use);
// Call this some time before the record is read: the processor then loads its first `size` bytes meanwhile.
void ExpectSegment(std::int32_t number, std::int32_t size);
void MoveSegment(std::int32_t number, Sector first);
void RemoveSegment(std::int32_t number);
