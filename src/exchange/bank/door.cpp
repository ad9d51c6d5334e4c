#include "exchange/bank/door.h"

#include "definitions/needs.h"
#include "exchange/import/import.h"
#include "output/needs.h"
#include "values/Country.h"

static constexpr int financeExport = 166;

// Banks and finance companies want to have their files named so.
str255 DefaultExportFileName(const RcVc &spec) {
  const int country = GetCountryCode();
  if (spec.rn == bankPaymentsExport) return country == Country::norway ? "TILTB.TBD" : "";
  if (spec.rn != financeExport) return {};
  if (country == Country::norway) return spec.Opt2 ? "ELCON.DAT" : "EFKUNDE.DAT";
  return country == Country::sweden ? "FACIR.DTA" : "";
}

void JoinBankFiles() {
  const Run out[] = {
      {bankPaymentsExport, ExportBankPaymentFile},
      {financeExport, ExportFinanceFile},
  };
  const Run in[] = {
      {1, ImportBankReferencePayments},
      {6, ImportBankStatement},
  };
  exports.add(out);
  imports.add(in);
}
