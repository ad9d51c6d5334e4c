#include "ledger/records/notinvoiced.h"

#include "database/records/records.h"
#include "registers/InvoiceVc.h"

bool IsWaitingForInvoice(const ProjTransVc &work) {
  if (work.InvNr <= 0) return work.InvNr == NotInvoiced;
  const auto invoice = Find<InvoiceVc>(work.InvNr);
  return invoice && !invoice->OKFlag; // a missing invoice was approved, and deleted with old years
}

bool HasWorkToInvoice(std::string_view project) {
  for (auto &work : Walk<ProjTransVc>(project))
    if (IsWaitingForInvoice(*work)) return true;
  return false;
}
