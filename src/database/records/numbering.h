#pragma once

#include "definitions/descriptions.h"

// Gives a new record its number where the register's main key counts by itself and the record has none yet. False:
// there is none left.
bool AssignSerialNumber(Register number, void *record);
