#include "modules/assets/door.h"

void JoinAssets() {
  AddRules(AssetRules());
  static const Run runs[] = {{20, SimulateDepreciation}};
  maintenances.add(runs);
}
