#include "exchange/bank/door.h"

#include "blocks/BankFileBlock.h"
#include "classes/exports.h"
#include "database/records/records.h"
#include "definitions/needs.h"
#include "documents/batches/asked.h"
#include "exchange/import/import.h"
#include "messages/Common.h"
#include "output/selections.h"
#include "reports/period.h"
#include "values/Country.h"

// Opens the file that is exported for a finance company. Its name is the one that these companies expect.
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

// If the user wants to send payments to the bank again (`SelMode`), he must type their numbers. Otherwise the company
// would pay again everything that it has ever paid.
static bool NamesPaymentsToRepeat(const RcVc &spec) {
  return IsRangeOfNumbers(spec.SelText1) && (!spec.SelMode || NamesNumbers(spec));
}

void JoinBankFiles() {
  const Run out[] = {
      {.number = 142,
       .body = ExportBankPaymentFile,
       .check = NamesPaymentsToRepeat,
       .openFile = OpenBankPaymentFile,
       .severalFiles = true,
       .dropsEmptyFile = true,
       .ownWindows = {{Country::sweden, ExpBankFileSwedenClass},
                      {Country::finland, ExpBankFileFinlandClass},
                      {Country::estonia, ExpBankFileEstoniaClass}}},
      {.number = 166,
       .body = ExportFinanceFile,
       .propose = ProposeFinanceFile,
       .check = NamesFinanceFile,
       .openFile = OpenFinanceFile,
       .dropsEmptyFile = true,
       .ownWindows = {{Country::norway, ExpFinanceNorwayClass}, {Country::finland, ExpFinanceFinlandClass}}},
  };
  const Run in[] = {
      {1, ImportBankReferencePayments},
      {6, ImportBankStatement},
  };
  exports.add(out);
  imports.add(in);
}
