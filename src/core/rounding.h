// Rounds to any number of decimals. M4ValRound can only round to 2 decimals or fewer.
#pragma once

#include "core/m4val.h"

m4val RoundToDecimals(const m4val &value, int decimals); // rounds half away from zero
