// Rounding to any number of decimals. M4ValRound leaves five from three on.
#pragma once

#include "core/m4val.h"

m4val RoundToDecimals(const m4val &value, int decimals); // half away from zero
