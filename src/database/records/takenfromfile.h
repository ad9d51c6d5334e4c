// What the rules work out from documents, and a text file tells itself: statistics of documents that have been deleted.
#pragma once

#include "definitions/descriptions.h"

// What was counted so far is gone, and nothing more is counted until the import ends.
void TakeFromFile(Register number);
bool IsTakenFromFile(Register number);
