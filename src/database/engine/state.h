// What the engine knows about one state of the database: the headers of the file, the roots of its indexes, and where
// records lie that were read lately.
#pragma once

#include "database/engine/cache.h"
#include "definitions/descriptions.h"

constexpr Sector NoSector = 0xFFFFFFFF;

// The headers at the beginning of the file, in the order of the file. Records, settings and indexes have numbers of one
// series (segments.h).
struct DbHeader {
  Sector freeList = NoSector; // first node of the free sectors that can be used now
  std::int32_t segmentLevels = 1;
  Sector segmentRoot = NoSector;
  std::int32_t lastSegment = 0; // highest number that was ever given to a record
  std::int32_t segments = 0;    // how many records, settings and indexes exist
  std::int32_t masterList = -1; // number of the first node in the list of all indexes
  Sector end = SectorSize;      // size of the file; the next new sector begins here
  Sector heldList = NoSector;   // first node of the free sectors that a snapshot may still read
  std::uint32_t written = SectorSize;
  std::int32_t version = 3233;
  std::int16_t damaged = 0, open = 0;
  std::int32_t lastSeqnr = 0;
  std::array<Sector, 11> queues;
  std::int32_t queueEntries = 0;

  DbHeader() { queues.fill(NoSector); }
};

// The index of one key, or of the settings: where its tree begins, and what was last read from it.
struct IndexHead {
  bool lookedUp = false;
  std::int32_t segment = 0; // number under which `levels` and `root` are stored; 0: the index has never had an entry
  std::int32_t levels = 0;
  Sector root = NoSector;
  std::int32_t records = -1; // number of entries in the index; -1: not read yet
  bool changed = false;
  // The leaf that was read last, and the position of its first entry in the whole index, counted from 0. A loop over
  // the records finds the next entry there, without searching from the root.
  Sector leaf = NoSector;
  std::int32_t leafBegin = 0;
  std::uint64_t content = 0; // gets a new number after each change of the index; 0: none yet
  // New entries of an index that was empty. They are collected here until the index is read or committed (indexes.cpp).
  // They are in several vectors, because one large vector would copy them all each time it grows.
  std::vector<std::vector<std::uint8_t>> waiting;
  const KeyDesc *key = nullptr;
};

// Remembers where the records that were read lately begin in the file. If one of them moves, its entry in `places` is
// cleared, and so is `leaf`.
struct SegmentHints {
  Sector leaf = NoSector; // the leaf that was read last: the next record is mostly there, too
  struct Place {
    std::int32_t number = 0;
    Sector first = NoSector;
  };
  std::array<Place, 256> places;

  Place &placeOf(std::int32_t number) { return places[number % places.size()]; }
};

struct DVP {
  DbHeader header;
  std::array<IndexHead, 451> indexes; // by KeyDesc::slot, from 1
  SegmentHints segmentHints;
  std::uint32_t commit = 0; // counts the commits since the file was opened
};
