// Returns the content of an empty database file with big-endian numbers, as in files from a Macintosh. Sets the global
// `foreignFile`, so no database may be open during the call. docs/database-file.md describes each number.
#pragma once

#include "database/engine/bytes.h"
#include "database/engine/sectors.h"

inline std::string EmptyForeignFile() {
  foreignFile = true; // makes PutSector and Put16 swap the bytes
  std::string empty(3 * 512, '\0');
  const auto put = [&](int place, std::uint32_t number) { PutSector(&empty[place], number); };
  for (const int place : {2, 30, 512, 1024, 1024 + 12}) put(place, NoSector);
  for (int queue = 0; queue < 11; queue++) put(52 + queue * 4, NoSector);
  for (const int place : {6, 14, 18, 22}) put(place, 1); // sector 0: tree levels, segments, list of indexes
  put(10, 512);
  put(26, 1536);
  put(38, 3233);
  put(516, 500); // the segment tree: one entry
  Put16(&empty[520], 1);
  put(524, 1024);
  put(528, 1);
  put(1028, 416); // no indexes
  return empty;
}
