// Declares the reports on fixed assets, and JoinAssetReports(), which adds them to the list of reports.
#pragma once

#include "output/runs.h"

void JoinAssetReports();

void AssetDepreciation(const RcVc &spec);
void DepreciationJournal(const RcVc &spec);
void AssetSummary(const RcVc &spec);
void AssetInventory(const RcVc &spec);
void AssetValues(const RcVc &spec);
void AssetsInFull(const RcVc &spec);
