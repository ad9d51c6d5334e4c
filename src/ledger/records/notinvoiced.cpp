#include "ledger/records/notinvoiced.h"

#include "database/records/records.h"
#include "registers/InvoiceVc.h"
#include "registers/ProjTransVc.h"

// An invoice that was cleared away is no draft.
static bool IsDraft(std::int32_t number) {
  const auto invoice = number > 0 ? Find<InvoiceVc>(number) : Record<InvoiceVc>();
  return invoice && !invoice->OKFlag;
}

bool HasWorkToInvoice(std::string_view project) {
  for (auto &work : Walk<ProjTransVc>(project))
    if (work->InvNr == NotInvoiced || IsDraft(work->InvNr)) return true;
  return false;
}
