// Segments: items that keep their number for life while a change moves them to other sectors.
//
// A tree leads from the number to the first sector. Numbers only grow and are never given out again, so new ones
// are always added at the right edge of the tree. A record's id is the number of its segment.
#pragma once

#include "database/engine/state.h"

#include <functional>

void MakeSegments(); // stores the empty segment tree in a new database

std::int32_t AddSegment(Sector first);
Sector FindSegment(std::int32_t number); // NoSector when there is none
// Calls `use` for all segments, in the order of their numbers. Throws a Failure if the tree contradicts itself.
void ForEachSegment(const std::function<void(std::int32_t number, Sector first)> &use);
// Announces that the first `size` bytes of the segment are read soon.
void ExpectSegment(std::int32_t number, std::int32_t size);
void MoveSegment(std::int32_t number, Sector first);
void RemoveSegment(std::int32_t number);
