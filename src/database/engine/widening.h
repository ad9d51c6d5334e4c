// Adapts what an older program has stored to the fields and keys that the program has now.
#pragma once

#include "database/engine/engine.h"
#include "definitions/layouts.h"

constexpr int BrokenOff = 3; // another result, besides those of D4OpenDatabase

// Call this before anything is read, and again when a script has described new registers. Writes records and settings
// again if they lack new fields, and fills keys that the file does not have. It can stop at any point, and goes on next
// time. 0: done. BrokenOff: stopped by the user or a full disk. OtherVersion: the file has fields that the descriptions
// lack or have in another place; nothing was written.
int D4FollowDescriptions(const std::function<bool(std::int32_t done, std::int32_t all)> &progress);
bool D4CanFollow(const Layout &layout); // whether the file's data of that register or block can be adapted to `layout`
// Registers and settings that have data in the file, but no description: a script is missing, or has a mistake.
std::vector<std::string> D4WithoutDescription();
bool D4HasStored(const Layout &layout); // whether the file has data of that register or block
extern std::int64_t widenedInHold;      // bytes written in each hold; tests make it smaller
