// A state of the database: the headers of the file, and what was found out through them, such as the roots of indexes.
#pragma once

#include "database/engine/cache.h"
#include "definitions/descriptions.h"

constexpr Sector NoSector = 0xFFFFFFFF;

// The headers at the beginning of the file, in its order.
struct DbHeader {
  Sector freeList = NoSector; // free sectors that may be used at once
  std::int32_t segmentLevels = 1;
  Sector segmentRoot = NoSector;
  std::int32_t lastSegment = 0; // highest segment number given out
  std::int32_t segments = 0;    // number of segments in use
  std::int32_t masterList = -1; // segment that begins the list of all indexes
  Sector end = SectorSize;      // where the next new sector goes
  Sector heldList = NoSector;   // more free sectors, which views may still be reading
  std::uint32_t written = SectorSize;
  std::int32_t version = 3233;
  std::int16_t damaged = 0, open = 0;
  std::int32_t lastSeqnr = 0;
  std::array<Sector, 11> queues;
  std::int32_t queueEntries = 0;

  DbHeader() { queues.fill(NoSector); }
};

// The index of a key, or of the settings blocks: where its tree begins, and what was found out about it.
struct IndexHead {
  bool lookedUp = false;
  std::int32_t segment = 0; // the segment that stores `levels` and `root`; 0: the index has never had an entry
  std::int32_t levels = 0;
  Sector root = NoSector;
  std::int32_t records = -1; // number of records in the index; -1: not looked up yet
  bool changed = false;
  // The leaf that was read last and the place of its first entry in the whole index, from 0, so that walking
  // along the index reads each leaf once.
  Sector leaf = NoSector;
  std::int32_t leafBegin = 0;
  std::uint64_t content = 0; // a number for the present entries, new after each change; 0: none yet
  // New entries of an index that was empty. They are collected until the index is read or committed (see indexes.cpp).
  // They lie in several pieces of memory, so that the first ones are not copied when more are added.
  std::vector<std::vector<std::uint8_t>> waiting;
  const KeyDesc *key = nullptr;
};

// The first sectors of segments that were looked up lately. When a segment changes, only its own entry in `places` and
// `leaf` are cleared.
struct SegmentHints {
  Sector leaf = NoSector; // leaf searched last: records are mostly read in the order in which they were stored
  struct Place {
    std::int32_t number = 0;
    Sector first = NoSector;
  };
  std::array<Place, 256> places;

  Place &placeOf(std::int32_t number) { return places[number % places.size()]; }
};

struct DVP {
  DbHeader header;
  std::array<IndexHead, 451> indexes; // by the slot of the key, from 1
  SegmentHints segmentHints;
  std::uint32_t commit = 0; // counts the commits since the file was opened
};
