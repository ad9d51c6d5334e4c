// Settings on which the books of the company stand. A text file brings no others in their place, and the user is told.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// Puts back into the settings of a file what has to stay.
void KeepWhatBooksStandOn(BlockNumber number, OwnedHandle &data);
