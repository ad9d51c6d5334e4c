// Rounds to any number of decimals, while M4ValRound cuts off after the fifth when asked for three or more.
#pragma once

#include "core/m4val.h"

m4val RoundToDecimals(const m4val &value, int decimals); // rounds half away from zero
