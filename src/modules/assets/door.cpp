#include "modules/assets/door.h"

void JoinAssets() {
  AddRules(AssetRules());
  AddRules(AssetSettingsRules());
  static const Run runs[] = {{20, SimulateDepreciation}};
  maintenances.add(runs);
}
