// Checks whether all rows of a record together are small enough to be stored.
#pragma once

#include "definitions/descriptions.h"

#include <string>

// Whether the rows of the record are small enough. Ask this before anything is stored for the record: the engine
// refuses rows that are too large, and then undoes the whole database transaction.
bool HasRoomForRows(Register number, const void *record);
std::string RowsThatFit(Register number); // the number of rows that fit, for msg::TooManyRows
