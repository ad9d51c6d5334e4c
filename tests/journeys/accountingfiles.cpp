// Accounting files: the books of the demo company are exported for its accountant, and books of other programs are
// imported. Each test runs alone, and as the client of a server.
#include "blocks/CompanyBlock.h"
#include "database/records/database.h"
#include "database/records/records.h"
#include "exchange/company.h"
#include "exchange/import/import.h"
#include "ledger/books/balances.h"
#include "ledger/books/references.h"
#include "registers/AccountVc.h"
#include "registers/InvoiceVc.h"
#include "registers/OpenInvVc.h"
#include "support/journey.h"
#include "support/values.h"
#include "windows/jobs/jobs.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

class AccountingFiles : public Journey {
protected:
  void write(const std::string &file, RcVc spec) {
    spec.Media = Medium::textFile;
    spec.sStartDate = D(2026, 1, 1), spec.sEndDate = D(2026, 12, 31);
    screen.dialogs.files = {file};
    StartExport(spec);
  }
  void read(const std::string &file, std::int16_t import) {
    screen.dialogs.files = {file};
    StartImport({.rn = import});
  }
  void asDemoUser(const std::function<void()> &step) {
    work({[&] { logIn("demo", "demo"); }, step});
  }

  // Returns the opening balance of each account, and its change in 2026.
  static std::map<std::string, std::pair<m4val, m4val>> trialBalance() {
    std::map<std::string, std::pair<m4val, m4val>> lines;
    for (auto &account : Walk<AccountVc>()) {
      const AccountSums sums({.account = account->AccNumber});
      const m4val opening = account->AccType < 3 ? sums.before(D(2026, 1, 1)).net() : m4val();
      lines[account->AccNumber.str()] = {opening, sums.between(D(2026, 1, 1), D(2026, 12, 31)).net()};
    }
    return lines;
  }
  static int marked() {
    int count = 0;
    for (auto &transaction : Walk<TransactionVc>()) count += transaction->ExportDone;
    return count;
  }
};
IN_BOTH_WAYS(AccountingFiles);

TEST_P(AccountingFiles, TheYearGoesToANewCompanyAsSie) {
  makeDemo();
  CompanyBlock company = Settings<CompanyBlock>();
  company.Name = "\xC5re Tr\xE4"
                 "d \xD6st \xE9";
  StoreSettings(company);
  const auto expected = trialBalance();
  asDemoUser([&] {
    for (const std::int16_t type : {1, 2, 4}) write(std::to_string(type) + ".SE", {.rn = 148, .RepVariant = type});
  });
  EXPECT_THAT(screen.folder.read("4.SE"), HasSubstr("\"\x8Fre Tr\x84"
                                                    "d \x99st \x82\""));

  for (const std::string file : {"1.SE", "2.SE", "4.SE"}) {
    ASSERT_TRUE(CloseAllWindowsAndDb());
    std::filesystem::remove(database);
    std::filesystem::remove(screen.folder / "DEFAULT.TXT");
    makeCompany();
    work({[&] { read(file, 2); }});
    EXPECT_EQ(trialBalance(), expected) << file;
    EXPECT_EQ(Settings<CompanyBlock>().Name, company.Name);
    if (file != "4.SE") {
      EXPECT_THAT(screen.dialogs.errors, testing::Each(testing::StartsWith("The import is done."))) << "nothing else";
    }
  }
}

TEST_P(AccountingFiles, TransactionsAreMarkedWhenTheirFileIsWhole) {
  makeDemo();
  const RcVc first = {.rn = 165, .SelText1 = "INV.1001"}; // a small file: the full disk shows only at its close
  asDemoUser([&] { write("/dev/full", first); });
  EXPECT_EQ(marked(), 0);
  EXPECT_EQ(screen.dialogs.errors.size(), 1u);
  asDemoUser([&] { write("OUT.TXT", first); });
  EXPECT_EQ(marked(), 1);
  EXPECT_THAT(screen.folder.read("OUT.TXT"), HasSubstr("trans4\t\r\n1001\t"));
}

TEST_P(AccountingFiles, OlderInvoicesAreApprovedOrStayDrafts) {
  screen.machine.setClock(2026, 2, 2);
  makeCompany();
  const auto invoice = [](const std::string &number, const std::string &account) {
    return number + "\t2026-02-01\t\t\t\t30\r\nADA\tAda\r\n\r\n\r\n1\tPEG\t1\tPeg\t100\t100\t\t" + account +
           "\t\t\t\t\t\t1\r\n\r\n";
  };
  screen.folder.write("OLD.TXT", "okfakt\r\n" + invoice("1001", "3001") + invoice("1002", "3999999"));
  work({[&] { read("OLD.TXT", 0); }});
  EXPECT_TRUE(Exists<OpenInvVc>(1001));
  EXPECT_TRUE(Exists<TransactionVc>(SourceType::invoice, 1001));
  EXPECT_EQ(Find<InvoiceVc>(1002)->OKFlag, 0);
  EXPECT_THAT(screen.dialogs.errors, testing::Contains(HasSubstr("drafts: 1002")));
}

} // namespace
