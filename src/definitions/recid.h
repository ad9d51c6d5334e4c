// The ids by which callers of the database refer to stored records.
#pragma once

#include <cstdint>

using Recid = std::int32_t; // id of a stored record; -1: no record; 0: a record of a table without ids
constexpr Recid NoRecord = -1;

// The result of a search: the record, and its position in the order of the key, from 1.
struct Found {
  Recid id = NoRecord;
  std::int32_t position = 0;
};
