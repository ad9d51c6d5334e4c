#include "exchange/bank/door.h"

#include "exchange/import/import.h"

void JoinBankFiles() {
  const Run out[] = {
      {bankPaymentsExport, ExportBankPaymentFile},
      {166, ExportFinanceFile},
  };
  const Run in[] = {
      {1, ImportBankReferencePayments},
      {6, ImportBankStatement},
  };
  exports.add(out);
  imports.add(in);
}
