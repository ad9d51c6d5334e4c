// Converts what an older program has stored to the fields and keys that this program has.
#pragma once

#include "database/engine/engine.h"
#include "definitions/layouts.h"

// Must not be equal to any result of D4OpenDatabase.
constexpr int BrokenOff = 3;

// Adds to the file the fields and the indexes that are new in this program. Call it right after opening the file, and
// again after a script has described new registers. Returns:
//   0             all is done
//   BrokenOff     the user has stopped it, or the disk is full; the next call does the rest
//   OtherVersion  the file was not changed, as it does not fit this program
int D4FollowDescriptions(const std::function<bool(std::int32_t done, std::int32_t all)> &progress);
// Whether stored data of this register or these settings can be converted to `layout`.
bool D4CanFollow(const Layout &layout);
// Returns the registers and settings that have data in the file, but that neither the program nor a script describes: a
// script is missing or has an error.
std::vector<std::string> D4WithoutDescription();
// Whether the file has data of this register or these settings.
bool D4HasStored(const Layout &layout);
// While stored records are converted, there is a commit after every `widenedInHold` bytes. Tests set a smaller number.
extern std::int64_t widenedInHold;
