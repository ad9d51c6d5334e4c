// Settings that a text file must not change, since the company's books rely on them: lock dates, and the rates of VAT
// codes. The user gets a message about what was kept.
#pragma once

#include "core/handle.h"
#include "definitions/descriptions.h"

// `data` are settings from a file. Where a change would falsify the company's books, the company's own values are
// restored.
void KeepWhatBooksStandOn(BlockNumber number, OwnedHandle &data);
