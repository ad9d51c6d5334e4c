#include "modules/assets/door.h"

void JoinAssets() {
  static const Run runs[] = {{20, SimulateDepreciation}};
  maintenances.add(runs);
}
