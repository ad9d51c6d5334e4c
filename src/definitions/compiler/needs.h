// Functions that higher rooms define. They are needed when a script describes a register or settings block, as the open
// company may already have records or settings of it.
#pragma once

#include "definitions/layouts.h"

bool FitsOpenCompany(const Layout &layout);       // what the company has stored can be read with this layout
bool FollowNewDescriptions();                     // adapts the company's file; false: failed, after a message
bool HasStoredInCompany(const Layout &layout);    // of this register or block; a client cannot know: true
bool IsSectionOfTextFiles(std::string_view name); // a section that imports read without such a register
