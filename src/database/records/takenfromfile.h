// Statistics are usually worked out from the documents. An import reads them from the file instead, as they also
// include documents that were deleted later.
#pragma once

#include "definitions/descriptions.h"

// Empties a register of statistics, so that an import can fill it with the records of its file. The documents that this
// import stores are not added to the statistics, as the file already includes them.
void TakeFromFile(Register number);
bool IsTakenFromFile(Register number);
