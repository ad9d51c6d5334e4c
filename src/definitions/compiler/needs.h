// Functions that are defined in other folders of src/ (docs/architecture.md). They are called when a script describes a
// register or settings block, as the open company may already have its records or settings.
#pragma once

#include "definitions/layouts.h"

bool FitsOpenCompany(const Layout &layout);       // whether the company's stored records can be read with it
bool FollowNewDescriptions();                     // adapts the company's file; false: failed, after a message
bool HasStoredInCompany(const Layout &layout);    // whether the company has such records; always true in a client
bool IsSectionOfTextFiles(std::string_view name); // whether older text files have a section with this name
