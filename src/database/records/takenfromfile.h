// Registers that rules usually work out from documents, such as statistics, but that an import takes from the file: the
// file also counts documents that were deleted since.
#pragma once

#include "definitions/descriptions.h"

// Deletes all records of the register. Until the import ends, the rules add nothing to it.
void TakeFromFile(Register number);
bool IsTakenFromFile(Register number);
