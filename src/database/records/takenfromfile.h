// Usually the rules work out some registers from documents, such as statistics. An import takes these registers from
// the file instead, as the file also counts documents that were deleted since.
#pragma once

#include "definitions/descriptions.h"

// Deletes all records of the register, to make room for those of the file. Until the import ends, the rules add nothing
// to the register.
void TakeFromFile(Register number);
bool IsTakenFromFile(Register number);
