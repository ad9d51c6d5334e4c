// The ids by which callers of the database refer to stored records.
#pragma once

#include <cstdint>

using Recid = std::int32_t; // of a stored record; -1 for none, 0 in registers whose records live in their keys
constexpr Recid NoRecord = -1;

// Where a search ended: the record, and its place in the key, from 1.
struct Found {
  Recid id = NoRecord;
  std::int32_t position = 0;
};
