// What an older program has stored comes to lie as the program's descriptions have it now.
#pragma once

#include "database/engine/engine.h"
#include "definitions/layouts.h"

constexpr int BrokenOff = 3; // besides the answers of D4OpenDatabase

// Comes before anything is read, and again when a script has described more. Records and settings are written again
// where they have new fields, and keys are made that the file does not have. It can end anywhere, and goes on next time.
// 0; BrokenOff, also by a disk that is full; OtherVersion: the file has what the descriptions lack or have elsewhere,
// and nothing was written.
int D4FollowDescriptions(const std::function<bool(std::int32_t done, std::int32_t all)> &progress);
bool D4CanFollow(const Layout &layout); // what the file has of that register or block has its place there
// Registers and settings that the file has something of, and nobody describes: a script is missing, or has a mistake.
std::vector<std::string> D4WithoutDescription();
bool D4HasStored(const Layout &layout); // anything of that register or block
extern std::int64_t widenedInHold;      // bytes; tests make it smaller
