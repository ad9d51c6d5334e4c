// The door of fixed assets.
#pragma once

#include "output/runs.h"

void JoinAssets();

void SimulateDepreciation(const RcVc &spec);
