// What an import of text files must not change: closed periods, and settings that the books depend on.
#include "blocks/CodeConvOnBlock.h"
#include "blocks/CompanyBlock.h"
#include "blocks/ConvAccBlock.h"
#include "blocks/LockDatesBlock.h"
#include "exchange/lists/door.h"
#include "ledger.h"
#include "messages/Import.h"
#include "modules/sales/door.h"
#include "registers/AccAmountVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/UserVc.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

class ClosedBooks : public testing::Test, protected LedgerFiles {
protected:
  // The tests of this class import with the rules for locked periods in force, so that a refusal
  // can be seen.
  ClosedBooks() { AddRules(LockedPeriodRules()); }

  void take(std::string_view text) {
    // Cleared first, so that an expectation sees only the messages of the latest import.
    shownMessages.clear();
    import(AsFile(text));
  }
  static void lockUntil(const tLongDate &day) {
    // Replaces the whole block, so the other lock dates go back to their defaults. An empty date
    // opens the periods again.
    LockDatesBlock locks = {.LedgerLockDate = day};
    StoreSettings(locks);
  }
};

// The text has transaction 7 in the closed period, 8 after it, 1001 in the closed period but
// numbered as an invoice's, and a balance with the number 3 at the end of 2004.
TEST_F(ClosedBooks, TakeNothingFromTextFilesButDocumentsAndBackups) {
  const std::string books = "trans4\n7|2005-02-01|Late|2005-02-01||||\n1910|||||||5\n3010||||||||5\n\n"
                            "8|2005-04-01|Open|2005-04-01||||\n1910|||||||5\n3010||||||||5\n\n"
                            "1001|2005-02-01|Sale|2005-02-01|||201|\n1910|||||||5\n3010||||||||5\n\n\n"
                            "fb1\n3|Start|2004-12-31\n1910||9\n2440||-9\n\n\n";
  lockUntil(D(2005, 3, 31));
  take(books);
  // Transaction 1001 is taken although its date is locked, because it belongs to a document. Only
  // 7 and the balance are refused, and the message names both.
  EXPECT_THAT(transactions(), ElementsAre("2005.8 Open", "INV.1001 Sale"));
  EXPECT_EQ(CountRecords(AccAmountVc::number), 0);
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::LockedNotImported, "2005.7, 3"}));

  // With the periods open, the import adds the two that were refused. The third import then finds
  // all four, three transactions and a balance, and reports them as existing, not as locked.
  lockUntil({});
  take(books);
  lockUntil(D(2005, 3, 31));
  take(books);
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::ExistingRecordsKept, "4"})) << "the company has them";

  // Transaction 7 has to be gone, or its presence after the next import would prove nothing. The
  // lock is still on, but the lines tb and tbend make the text a backup.
  for (auto &transaction : Walk<TransactionVc>()) DeleteRecordById(transaction);
  take("tb\n\n\n" + books + "tbend\n");
  EXPECT_THAT(transactions(), Contains("2005.7 Late"));
}

TEST_F(ClosedBooks, KeepTheirLockDates) {
  lockUntil(D(2005, 3, 31));
  // The ledger date in the file is earlier than the one in force, so it is kept and reported. The
  // two other dates were empty and are taken from the same row.
  take("dblock\n2005-02-28|2004-12-31||2005-02-28\n");
  EXPECT_EQ(Settings<LockDatesBlock>().LedgerLockDate, D(2005, 3, 31));
  EXPECT_EQ(Settings<LockDatesBlock>().LedgerLockDate2, D(2004, 12, 31));
  EXPECT_EQ(Settings<LockDatesBlock>().SubLedgerLockDate, D(2005, 2, 28));
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::LockDatesKept, "2005-03-31"}));
  // An empty row must not open the books either.
  take("dblock\n||||||\n");
  EXPECT_EQ(Settings<LockDatesBlock>().LedgerLockDate, D(2005, 3, 31));
  // Moving the lock forward is allowed, and without a message.
  take("dblock\n2005-06-30|2005-06-30||2005-06-30\n");
  EXPECT_EQ(Settings<LockDatesBlock>().LedgerLockDate, D(2005, 6, 30));
  EXPECT_THAT(shownMessages, IsEmpty());
}

TEST_F(ClosedBooks, KeepTheRatesThatApprovedInvoicesHave) {
  take("vatcode\n1|Full|25\n2|Half|12\n3|Books|6\n4|None|0\n");
  // Codes 2 and 3 are on approved invoices, and code 1 only on one that is not approved. Code 4 is
  // on none.
  for (const auto &[number, code, isApproved] : {std::tuple(1, "2", 1), {2, "3", 1}, {3, "1", 0}}) {
    Record<InvoiceVc> invoice;
    invoice->SerNr = number;
    invoice->OKFlag = static_cast<std::int16_t>(isApproved);
    AddRow(*invoice, {.RowKind = 1, .VATCode = code});
    StoreRecord(invoice);
  }
  take("vatcode\n1|Full|20\n2|Renamed|6||2610\n5|New|5\n");
  std::vector<std::string> codes;
  for (const VATCodesBlock &code : SettingsRows<VATCodesBlock>())
    codes.push_back(code.VATCode.str() + " " + code.VATText.str() + " " + M4ValToText(code.NetPrc, 0).str() + " " +
                    code.OutputVATAcc.str());
  // Code 1 gets its new rate. Code 2 keeps 12 percent but takes the new text and account. Code 3
  // is not in the file and stays, after the codes that are. Code 4 is not in the file either and
  // goes, as nothing approved needs it.
  EXPECT_THAT(codes, ElementsAre("1 Full 20 ", "2 Renamed 12 2610", "5 New 5 ", "3 Books 6 "));
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::VATRatesKept, "2, 3"}));
}

// Files that another company has exported must not change the name, the formats, the VAT rates and the lock dates of
// this one.
TEST(ACompany, StaysWhatItIsWhenItTakesTheFilesOfAnother) {
  const std::string_view settings = "sysformat\n1|0|0|0|.|,|.\n\nvatcode\n1|Full|20\n\ndblock\n2004-12-31\n\n"
                                    "company4\nNord AB\nMill Lane 1\n\nTown\n\n5560001|063-1\n";
  // Each file with the number to import it by. It is declared outside the block because the
  // exports must outlive the company that made them.
  std::vector<std::pair<std::string, int>> files;
  {
    LedgerFiles other;
    JoinListExports();
    other.import(AsFile(settings));
    other.book(D(2004, 5, 1), {OnAccount("1910", 40), OnAccount("3010", -40)}, "Sale");
    other.import(AsFile("format\n2|46|1\n\nartikel2\nPEG|Peg\n\n\nuser1\nAL|Al\n"));
    Record<InvoiceVc> invoice(InvoiceVc{.SerNr = 7, .InvDate = D(2005, 1, 5), .TransDate = D(2005, 1, 5)});
    StoreRecord(invoice);
    RcVc invoices = {.rn = 131}, items = {.rn = 158}, persons = {.rn = 130}, year = {.rn = 148, .RepVariant = 4};
    invoices.sStartDate = D(2005, 1, 1), invoices.sEndDate = D(2005, 12, 31);
    year.sStartDate = D(2004, 1, 1), year.sEndDate = D(2004, 12, 31);
    persons.Opt11 = 1;
    for (const auto &[spec, import] : {std::pair(invoices, 0), {items, 0}, {persons, 0}, {year, 2}})
      files.emplace_back(other.exported(spec), import);
  }
  LedgerFiles company;
  company.import(AsFile("vatcode\n1|Full|25\n\ndblock\n2003-12-31\n\ncompany4\nAcme\nHill 2\n\nCity\n\n5569|08-1\n"));
  company.book(D(2005, 2, 1), {OnAccount("1910", 5), OnAccount("3010", -5)}, "Ours");
  // Joins the raw bytes of the blocks, so that a change in any field shows, without a list of
  // fields to keep up to date.
  const auto settled = [] {
    std::string all;
    const auto add = [&](const auto &block) { all.append(reinterpret_cast<const char *>(&block), sizeof block); };
    add(Settings<FormatsBlock>()), add(Settings<LockDatesBlock>()), add(Settings<CompanyBlock>());
    for (const VATCodesBlock &code : SettingsRows<VATCodesBlock>()) add(code);
    return all;
  };
  const std::string before = settled();
  for (const auto &[file, number] : files) {
    company.import(file, number);
    // Compared after each file, so that a failure shows the file that caused it.
    EXPECT_EQ(settled(), before) << AsRead(file);
  }
  // Unchanged settings would also result if nothing had been imported, so these lines check that
  // the records did arrive. The two transactions are the company's own and the exported one.
  EXPECT_TRUE(Exists<ItemVc>("PEG"));
  EXPECT_TRUE(Exists<InvoiceVc>(7));
  EXPECT_TRUE(Exists<UserVc>("AL"));
  EXPECT_THAT(shownMessages, IsEmpty());
  EXPECT_EQ(CountRecords(TransactionVc::number), 2);
  company.import(AsFile(settings));
  // This also shows that the comparison above can notice a change.
  EXPECT_NE(settled(), before) << "a file of settings is meant to change them";
}

TEST_F(ClosedBooks, TellWhatDidNotBalance) {
  // Transaction 7 has a debit of 5 and no credit, while 8 balances, hence the 1 in the message.
  // The accounts are missing at first and are created.
  const std::string books = "trans4\n7|2005-02-01||2005-02-01||||\n1910|||||||5\n\n8|2005-02-01||2005-02-01||||\n1910||"
                            "|||||5\n3010||||||||5\n\n\n";
  take(books);
  EXPECT_THAT(shownMessages,
              ElementsAre(ShownMessage{msg::AccountsCreated}, ShownMessage{msg::UnbalancedImported, "1"}));
  for (auto &transaction : Walk<TransactionVc>()) DeleteRecordById(transaction);
  // As a backup, the same text is taken without a message, even for the transaction that does not
  // balance.
  take("tb\n\n\n" + books + "tbend\n");
  EXPECT_THAT(shownMessages, IsEmpty());
}

// The help tells how to change to a new chart of accounts: export a backup, delete its first line, so that it is
// imported like other text files, and import it into a new company. That one has calendar years.
TEST(ANewChart, TakesTheBooksOfTheOldOne) {
  const DateRange years[] = {{D(2003, 7, 1), D(2004, 6, 30)}, {D(2004, 7, 1), D(2005, 6, 30)}};
  std::string locked, open;
  {
    LedgerFiles old;
    FiscalYearsBlock rows[] = {{.YearCode = "03/04", .StartDate = years[0].first, .EndDate = years[0].last},
                               {.YearCode = "04/05", .StartDate = years[1].first, .EndDate = years[1].last}};
    StoreBlock(FiscalYearsBlock::number, rows, sizeof rows);
    // Books on the first and the last day of both years, where a wrong year limit would show: four
    // transactions of 5 each.
    for (const auto &[first, last] : years)
      for (const tLongDate &day : {first, last}) old.book(day, {OnAccount("1910", 5), OnAccount("3010", -5)}, "Sale");
    ConvAccBlock codes[] = {{"1910", "1000"}};
    StoreBlock(ConvAccBlock::number, codes, sizeof codes);
    LockDatesBlock locks = {.LedgerLockDate = years[0].last};
    StoreSettings(locks);
    // The two backups differ in the lock date only. The first is made while 2003/04 is closed, the
    // second after the lock is taken out.
    locked = old.backup();
    locks = {};
    StoreSettings(locks);
    open = old.backup();
  }
  // Imports into a new company that converts account codes. Erasing up to the first line break
  // removes the line that would make the text a backup. The results are returned as values, since
  // the company ends with the call.
  const auto moveIn = [](const std::string &backup) {
    LedgerFiles company;
    AddRules(LockedPeriodRules());
    CodeConvOnBlock on{.ConvOn = 1};
    StoreSettings(on);
    company.import(backup.substr(backup.find('\n') + 1));
    return std::pair(LedgerFiles::transactions(), LedgerFiles::balances(D(2005, 6, 30)));
  };
  const auto [transactions, balances] = moveIn(open);
  // The transactions keep the year codes of the old company, although the new one has other years.
  EXPECT_THAT(transactions, ElementsAre("03/04.1 Sale", "03/04.2 Sale", "04/05.1 Sale", "04/05.2 Sale"));
  // Four times 5 is 20.00. Account 1910 has become 1000, and 3010 has no conversion and stays.
  EXPECT_THAT(balances, ElementsAre("1000 20.00", "3010 -20.00"));
  EXPECT_THAT(shownMessages, IsEmpty());
  // The lock date comes along in the backup, so the new company refuses both transactions of the
  // closed year.
  moveIn(locked);
  EXPECT_THAT(shownMessages, ElementsAre(ShownMessage{msg::LockedNotImported, "03/04.1, 03/04.2"}))
      << "lock dates are taken out first";
}

} // namespace
