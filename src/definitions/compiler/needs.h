// Functions that are defined in other folders of src/ (docs/architecture.md). They are called when a script of the user
// describes a register or settings block: the open company may already have stored data for it.
#pragma once

#include "definitions/layouts.h"

bool FitsOpenCompany(const Layout &layout);       // whether the company's stored data can get this layout
bool FollowNewDescriptions();                     // adds new fields to stored records; false: it failed
bool HasStoredInCompany(const Layout &layout);    // whether the company has such records or settings
bool IsSectionOfTextFiles(std::string_view name); // whether older text files have a section with this name
