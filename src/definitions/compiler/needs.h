// What scripts need from the database when they define a new table.
#pragma once

#include "definitions/layouts.h"

// Whether records that the company has already stored can still be read with this layout.
bool FitsOpenCompany(const Layout &layout);
bool FollowNewDescriptions();                  // adds new fields to stored records; false: it failed
bool HasStoredInCompany(const Layout &layout); // whether the company has stored data for this register or block
// Whether this name has a special meaning in text files, such as `format`. Scripts must not use it for registers.
bool IsSectionOfTextFiles(std::string_view name);
