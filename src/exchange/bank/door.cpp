#include "exchange/bank/door.h"

#include "blocks/BankFileBlock.h"
#include "core/userbreak.h"
#include "database/records/records.h"
#include "definitions/needs.h"
#include "exchange/import/import.h"
#include "messages/Common.h"
#include "output/textfile.h"
#include "reports/period.h"
#include "values/Country.h"

// Banks and finance companies want to have their files named so.
static void OpenPaymentFile(const RcVc &spec) {
  const int country = GetCountryCode();
  if (country != Country::estonia) return OpenChosenFile(country == Country::norway ? "TILTB.TBD" : "");
  // Estonian banks fetch payments from a folder, unless the user wants to name the file himself.
  switch (spec.Opt3) {
  case 0: return OpenOutboxFile(0);
  case 2: return OpenOutboxFile(1); // the first of several
  case 1:
  case 3: return OpenChosenFile();
  default: userBreak = true;
  }
}
static void OpenFinanceFile(const RcVc &spec) {
  const int country = GetCountryCode();
  if (country == Country::norway) return OpenChosenFile(spec.Opt2 ? "ELCON.DAT" : "EFKUNDE.DAT");
  OpenChosenFile(country == Country::sweden ? "FACIR.DTA" : "");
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
      {.number = 142,
       .body = ExportBankPaymentFile,
       .openFile = OpenPaymentFile,
       .severalFiles = true,
       .dropsEmptyFile = true},
      {.number = 166,
       .body = ExportFinanceFile,
       .propose = ProposeFinanceFile,
       .check = NamesFinanceFile,
       .openFile = OpenFinanceFile,
       .dropsEmptyFile = true},
  };
  const Run in[] = {
      {1, ImportBankReferencePayments},
      {6, ImportBankStatement},
  };
  exports.add(out);
  imports.add(in);
}
