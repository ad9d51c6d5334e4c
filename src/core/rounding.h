// Rounds to any number of decimals. M4ValRound only rounds to 2 or fewer, and otherwise cuts off after the fifth
// decimal.
#pragma once

#include "core/m4val.h"

m4val RoundToDecimals(const m4val &value, int decimals); // rounds half away from zero
