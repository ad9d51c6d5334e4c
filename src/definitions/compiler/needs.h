// What descriptions by scripts need of the rooms above: the company that is open may have records of that register.
#pragma once

#include "definitions/layouts.h"

bool FitsOpenCompany(const Layout &layout);       // what it has stored has its place there
bool FollowNewDescriptions();                     // false: it could not, and the user knows why
bool HasStoredInCompany(const Layout &layout);    // anything of that register or block; a client cannot know
bool IsSectionOfTextFiles(std::string_view name); // without a register or block of that name
