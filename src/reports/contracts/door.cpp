#include "reports/contracts/door.h"

void JoinContractReports() {
  static const Run runs[] = {{88, ContractList}, {89, ContractInvoicingPreview}};
  reports.add(runs);
}
