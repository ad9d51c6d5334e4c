#include "modules/contracts/door.h"

void JoinContracts() {
  AddRules(ContractRules());
  AddActions(ContractActions());
  AddRecordCommands(ContractCommands());
}
