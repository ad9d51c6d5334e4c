#include "modules/contracts/door.h"

#include "messages/Jobs.h"
#include "modules/contracts/invoicing.h"
#include "output/documentcount.h"
#include "output/selections.h"

void JoinContracts() {
  static const Run jobs[] = {{.number = 15,
                              .body = Counting(msg::DocumentsMade, InvoiceContracts),
                              .propose = ProposeUntilToday,
                              .check = HasNumbers<&RcVc::SelText1>},
                             {.number = 28, .body = UpdateContracts, .check = HasNumbers<&RcVc::SelText1>}},
                   addresses[] = {{.number = 159, .body = ExportContractAddresses, .propose = ProposeUntilToday}};
  maintenances.add(jobs);
  exports.add(addresses);
  AddRules(ContractRules());
  AddActions(ContractActions());
  AddActions(ContractWindowActions());
  AddWindowRules(ContractWindowRules());
  AddRecordCommands(ContractCommands());
}
