// Converts what an older program has stored to the fields and keys that this program has.
#pragma once

#include "database/engine/engine.h"
#include "definitions/layouts.h"

constexpr int BrokenOff = 3; // a result of D4FollowDescriptions; it differs from those of D4OpenDatabase

// Call this after opening the file, before anything is read, and again after a script has described new registers. Adds
// new fields to stored records and settings, and fills new keys. The work can stop at any point: the next call goes on
// with it. Returns 0 when all is done, and BrokenOff if the user or a full disk has stopped the work. Returns
// OtherVersion, and writes nothing, if the file has fields that this program lacks or has in another position.
int D4FollowDescriptions(const std::function<bool(std::int32_t done, std::int32_t all)> &progress);
// Whether stored data of this register or these settings can be converted to `layout`.
bool D4CanFollow(const Layout &layout);
// Returns the registers and settings that have data in the file, but that neither the program nor a script describes: a
// script is missing or has an error.
std::vector<std::string> D4WithoutDescription();
// Whether the file has data of this register or these settings.
bool D4HasStored(const Layout &layout);
extern std::int64_t widenedInHold; // bytes written between two commits; tests set a smaller number
