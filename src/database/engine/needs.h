// The engine calls these functions, but other source folders define them, because the engine must not depend on those.
#pragma once

#include "definitions/descriptions.h"

#include <string_view>

// Whether the record has an entry in the key. Some records are left out of a key, such as closed orders.
bool IsKeyMaintained(Register number, std::string_view key, const void *record);

// Called when the database is damaged. Lets the user write what can still be read into a text file, from which a new
// database can be made. Returns false if the user broke off.
bool OfferRawExport();
