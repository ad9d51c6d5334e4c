// The rows of a record have a limit.
#pragma once

#include "definitions/descriptions.h"

#include <string>

// To be asked before anything is stored for the record: the engine would undo everything that was done in the same hold.
bool HasRoomForRows(Register number, const void *record);
std::string RowsThatFit(Register number); // what msg::TooManyRows ends with
