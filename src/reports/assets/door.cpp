#include "reports/assets/door.h"

void JoinAssetReports() {
  static const Run runs[] = {
      {99, AssetDepreciation}, {105, AssetInventory},      {106, AssetValues},
      {108, AssetsInFull},     {109, DepreciationJournal}, {169, AssetSummary},
  };
  reports.add(runs);
}
