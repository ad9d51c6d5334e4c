// The door of fixed assets.
#pragma once

#include "database/records/rules.h"
#include "output/runs.h"

void JoinAssets();

std::span<const RegisterRules> AssetRules();

void SimulateDepreciation(const RcVc &spec);
