#pragma once

#include "definitions/descriptions.h"

// Gives a new record its number where the register's main key counts by itself and the record has none yet. False:
// there is none left.
bool AssignSerialNumber(Register number, void *record);

// One above the highest number in use from `from` to `to`, -1 when that is the last one. A main key with more fields
// counts anew for each value of the others, which `record` has.
std::int32_t NextFreeNumber(Register number, const void *record, std::int32_t from, std::int32_t to);

// The number in the main key, null when the key does not end with one.
std::int32_t *SerialNumberIn(Register number, void *record);
