// Records as companies have them, for pictures of windows.
#pragma once

#include "definitions/descriptions.h"
#include "definitions/fieldtypes.h"

#include <cstddef>

// Fills the fields of the nth record or row with what they typically hold.
void FillTypical(const std::vector<FieldDesc> &fields, int kind, int n, std::byte *record);
