#include "modules/contracts/door.h"

#include "messages/Jobs.h"
#include "modules/contracts/invoicing.h"
#include "output/documentcount.h"

void JoinContracts() {
  static const Run jobs[] = {{.number = 15, .body = Counting(msg::DocumentsMade, InvoiceContracts)},
                             {28, UpdateContracts}},
                   addresses[] = {{159, ExportContractAddresses}};
  maintenances.add(jobs);
  exports.add(addresses);
  AddRules(ContractRules());
  AddActions(ContractActions());
  AddActions(ContractWindowActions());
  AddRecordCommands(ContractCommands());
}
