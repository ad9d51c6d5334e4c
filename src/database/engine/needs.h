// What the engine asks of the rooms above it.
#pragma once

#include "definitions/descriptions.h"

#include <string_view>

// Whether the record has an entry in the key; closed records leave some keys.
bool IsKeyMaintained(Register number, std::string_view key, const void *record);

// The database is damaged: lets the user write what can still be read into a text file, from which a new
// database is built (D4RawRecover finds it). False when he broke off.
bool OfferRawExport();
