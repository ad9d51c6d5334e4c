#include "exchange/bank/door.h"

#include "blocks/BankFileBlock.h"
#include "database/records/records.h"
#include "definitions/needs.h"
#include "exchange/import/import.h"
#include "messages/Common.h"
#include "output/needs.h"
#include "reports/period.h"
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

static void ProposeFinanceFile(RcVc &spec) {
  spec.Opt2 = 1;
  if (GetCountryCode() != Country::finland) return;
  const auto &files = Settings<BankFileBlock>();
  spec.SeqStart = files.DaySeq + 1;
  spec.SelText3 = files.RefPrefix;
}
static bool NamesFinanceFile(const RcVc &spec) {
  return !spec.SelText3.empty() || Refuse(msg::EnterValue, &RcVc::SelText3);
}

void JoinBankFiles() {
  const Run out[] = {
      {bankPaymentsExport, ExportBankPaymentFile},
      {.number = financeExport, .body = ExportFinanceFile, .propose = ProposeFinanceFile, .check = NamesFinanceFile},
  };
  const Run in[] = {
      {1, ImportBankReferencePayments},
      {6, ImportBankStatement},
  };
  exports.add(out);
  imports.add(in);
}
