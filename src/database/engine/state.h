// What the program has to know to read the database: the headers of the file, and where its indexes begin. Each
// snapshot of the database has its own.
#pragma once

#include "database/engine/cache.h"
#include "definitions/descriptions.h"

constexpr Sector NoSector = 0xFFFFFFFF;

// The headers at the beginning of the file, in the order of the file. A segment is a record, a settings block or an
// index (segments.h).
struct DbHeader {
  Sector freeList = NoSector; // first node of the list of free sectors
  std::int32_t segmentLevels = 1;
  Sector segmentRoot = NoSector;
  std::int32_t lastSegment = 0; // highest number that a record, settings or an index ever got
  std::int32_t segments = 0;    // how many records, settings and indexes exist
  std::int32_t masterList = -1; // number of the first node in the list of all indexes
  Sector end = SectorSize;      // size of the file; the next new sector begins here
  Sector heldList = NoSector;   // list of freed sectors that cannot be reused yet
  std::uint32_t written = SectorSize;
  std::int32_t version = 3233;
  std::int16_t damaged = 0, open = 0;
  std::int32_t lastSeqnr = 0;
  std::array<Sector, 11> queues;
  std::int32_t queueEntries = 0;

  DbHeader() { queues.fill(NoSector); }
};

// One index: where its tree begins in the file, and what was read from it last.
struct IndexHead {
  bool lookedUp = false;
  std::int32_t segment = 0; // id of the index in the file; 0: it is not stored yet, as it has no entries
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

// Remembers where the records that were read lately begin in the file.
struct SegmentHints {
  // A tree leads from the id of a record to its position. This is the part of the tree that was read last: the next
  // record is mostly in it, too.
  Sector leaf = NoSector;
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
