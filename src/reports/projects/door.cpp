#include "reports/projects/door.h"

void JoinProjectReports() {
  static const Run runs[] = {
      {68, ProjectResults},       {69, ProjectList},     {70, TimeReport},
      {114, ProjectPurchases},    {117, ProjectValues},  {132, WorkToInvoiceOfOneItem},
      {171, MarginsOfOneProject}, {172, ProjectMargins}, {174, WorkPerPerson},
      {175, WorkToInvoice},
  };
  reports.add(runs);
}
