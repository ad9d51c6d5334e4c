/*
 * Adds the contract list, report 88, and the preview of contract invoicing, report 89, to the list
 * of reports. Each comes with the function that prints it and a page head that words the user's
 * selections.
 */
#include "reports/contracts/door.h"

#include "modules/contracts/invoicing.h"
#include "output/phrases.h"
#include "texts/Contracts.h"

using namespace phrases;

void JoinContractReports() {
  const Phrase contractClass = Labelled(texts::Contracts::ContractClass, &Asked::SelCode1);
  // Only the preview works on a period, so only its head names one and only it has a proposal.
  // Both heads mention customers just when SelText2 is set.
  static const Run runs[] = {
      {.number = 88,
       .body = ContractList,
       .head = {Numbers(texts::Contracts::AllContracts, Selections::Contract, &Asked::SelText1),
                {2, Detail()},
                WhenSet(&Asked::SelText2, Customers),
                Labelled(Selections::Item, &Asked::SelText3),
                contractClass}},
      {.number = 89,
       .body = ContractInvoicingPreview,
       .head = {InPeriod(),
                {2, OneOf(&Asked::RepVariant, {{1, Selections::ByCustomer}})},
                Numbers(texts::Contracts::AllContracts, Selections::Contract, &Asked::SelText1),
                WhenSet(&Asked::SelText2, Customers),
                contractClass,
                Labelled(texts::Contracts::InvoiceDate, &Asked::SelDate1)},
       .propose = ProposeUntilToday},
  };
  reports.add(runs);
}
