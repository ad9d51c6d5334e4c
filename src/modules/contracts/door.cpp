#include "modules/contracts/door.h"

#include "modules/contracts/invoicing.h"

void JoinContracts() {
  static const Run jobs[] = {{15, InvoiceContracts}, {28, UpdateContracts}},
                   addresses[] = {{159, ExportContractAddresses}};
  maintenances.add(jobs);
  exports.add(addresses);
  AddRules(ContractRules());
  AddActions(ContractActions());
  AddActions(ContractWindowActions());
  AddRecordCommands(ContractCommands());
}
