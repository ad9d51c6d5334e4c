// Adapts what an older program has stored to the fields and keys that the program has now.
#pragma once

#include "database/engine/engine.h"
#include "definitions/layouts.h"

constexpr int BrokenOff = 3; // a result of D4FollowDescriptions; D4OpenDatabase has other numbers

// Call this before anything is read, and again when a script has described new registers. Writes records and settings
// again if they lack new fields, and fills keys that the file does not have yet. The work can stop at any point, and
// the next call goes on with it. Returns 0 when all is done, BrokenOff if the user or a full disk has stopped the work,
// and OtherVersion if the file has fields that the descriptions lack or have in another place. In the last case,
// nothing was written.
int D4FollowDescriptions(const std::function<bool(std::int32_t done, std::int32_t all)> &progress);
bool D4CanFollow(const Layout &layout); // whether the file's data of that register or block can be adapted to `layout`
// Registers and settings that have data in the file, but no description: a script is missing, or has a mistake.
std::vector<std::string> D4WithoutDescription();
bool D4HasStored(const Layout &layout); // whether the file has data of that register or block
extern std::int64_t widenedInHold;      // bytes written in each hold; tests set a smaller number
