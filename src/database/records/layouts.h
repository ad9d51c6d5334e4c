// Adapts stored records and settings to this version of the program, which may have added fields to them.
#pragma once

#include "database/engine/widening.h"

#include <string_view>

// After an update of the program, adds its new fields to all stored records and settings. Returns 0 when this is done,
// or the reason why not: BrokenOff or OtherVersion (widening.h).
int FollowDescriptions();

// ---- defined in windows/: the progress of long work
void ShowProgressText(std::string_view text);
void CloseProgressWindow();
