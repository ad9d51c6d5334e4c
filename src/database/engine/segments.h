// Segments: items that keep their number for life while a change moves them to other sectors.
//
// A tree leads from the number to the first sector. Numbers only grow and are never given out again, so new ones
// are always added at the right edge of the tree. A record's id is the number of its segment.
#pragma once

#include "database/engine/state.h"

#include <functional>

void MakeSegments(); // in a new database

std::int32_t AddSegment(Sector first);
Sector FindSegment(std::int32_t number); // NoSector when there is none
// All of them, as their numbers rise. Who only looks at them learns that the tree contradicts itself (failure.h).
void ForEachSegment(const std::function<void(std::int32_t number, Sector first)> &use);
// Its first `size` bytes are read soon.
void ExpectSegment(std::int32_t number, std::int32_t size);
void MoveSegment(std::int32_t number, Sector first);
void RemoveSegment(std::int32_t number);
