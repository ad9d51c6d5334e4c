// Settings that a text file must not change, since the company's books rely on them: lock dates, and the rates of VAT
// codes. The user gets a message about what was kept.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// Puts the company's values back into the settings that come from a file, where they must not change.
void KeepWhatBooksStandOn(BlockNumber number, OwnedHandle &data);
