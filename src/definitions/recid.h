// The ids by which callers of the database refer to stored records.
#pragma once

#include <cstdint>

using Recid = std::int32_t; // id of a stored record; -1: none; 0: its register has no ids
constexpr Recid NoRecord = -1;

// The result of a search: the record, and its position in the order of the key, from 1.
struct Found {
  Recid id = NoRecord;
  std::int32_t position = 0;
};
