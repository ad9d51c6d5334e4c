// Typical sample records, for the pictures of windows.
#pragma once

#include "definitions/descriptions.h"
#include "definitions/fieldtypes.h"

#include <cstddef>

// Fills the fields of record or row number `n` with typical values.
void FillTypical(const std::vector<FieldDesc> &fields, int kind, int n, std::byte *record);
