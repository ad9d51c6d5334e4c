// The door of fixed assets.
#pragma once

#include "database/records/rules.h"
#include "output/runs.h"

void JoinAssets();

std::span<const RegisterRules> AssetRules();
std::span<const SettingsRules> AssetSettingsRules();

void SimulateDepreciation(const RcVc &spec);
