// Statistics are usually worked out from the documents. An import reads them from the file instead, as they also
// include documents that were deleted later.
#pragma once

#include "definitions/descriptions.h"

// Deletes all records of the register, to make room for those of the file. Until the import ends, storing a document
// does not add to the register.
void TakeFromFile(Register number);
bool IsTakenFromFile(Register number);
