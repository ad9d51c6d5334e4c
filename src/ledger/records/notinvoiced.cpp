#include "ledger/records/notinvoiced.h"

#include "database/records/records.h"
#include "registers/InvoiceVc.h"

// Work is waiting until its invoice is approved. When a draft invoice is deleted, InvNr becomes NotInvoiced again. So
// if the invoice no longer exists, it was an approved one.
bool IsWaitingForInvoice(const ProjTransVc &work) {
  if (work.InvNr <= 0) return work.InvNr == NotInvoiced;
  const auto invoice = Find<InvoiceVc>(work.InvNr);
  return invoice && !invoice->OKFlag;
}

bool HasWorkToInvoice(std::string_view project) {
  for (auto &work : Walk<ProjTransVc>(project))
    if (IsWaitingForInvoice(*work)) return true;
  return false;
}
