// Makes a new company, the demo company, and companies from backups, with the rules of all modules.
#include "app/wiring.h"
#include "blocks/LockDatesBlock.h"
#include "database/records/session.h"
#include "exchange/backup/backup.h"
#include "exchange/backup/sections.h"
#include "exchange/company.h"
#include "exchange/import/import.h"
#include "ledger/books/balances.h"
#include "ledger/money/totals.h"
#include "ledger/records/newrows.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockvalue.h"
#include "ledger/users/login.h"
#include "modules/sales/statistics.h"
#include "output/textfile.h"
#include "output/writer.h"
#include "registers/AccIndexVc.h"
#include "registers/AccountVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemStatusVc.h"
#include "registers/OpenInvVc.h"
#include "registers/SerialStatusVc.h"
#include "registers/ShipVc.h"
#include "registers/UserVc.h"
#include "support/company.h"
#include "support/values.h"
#include "values/ItemKind.h"
#include "values/SerialMode.h"
#include "windows/frame/access.h"
#include "windows/jobs/jobs.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr, testing::IsEmpty, testing::Not;

class NewCompany : public testing::Test {
protected:
  NewCompany() {
    static const std::string problem = LoadDefinitions(FindLanguageFile(BuiltFile("")));
    static const bool joined = (JoinTables(), true);
    EXPECT_TRUE(joined) << problem;
    runMode = RunMode::standalone;
    CurrentSession() = {};
    shownMessages.clear();
    messageReceiver = [](int number, std::string_view text) { shownMessages.push_back({number, std::string(text)}); };
    std::filesystem::copy(SourceFile("company/DEFAULT.TXT"), screen.folder / "DEFAULT.TXT");
  }
  ~NewCompany() {
    CloseAllWindowsAndDb();
    messageReceiver = {};
  }

  bool import(const std::filesystem::path &file) {
    currentRun = {};
    return ImportTextFile(file);
  }
  std::string backup(int exportNumber = 127) {
    screen.dialogs.files = {"BACKUP.TXT"};
    currentRun = {.Media = Medium::textFile, .rn = static_cast<std::int16_t>(exportNumber)};
    RunExportJob();
    return screen.folder.read("BACKUP.TXT");
  }

  // Returns all records that a backup leaves out, because the program makes them from the documents. AccIndexVc is not
  // among them, as it contains record ids, which differ in each file.
  std::string derived() {
    outputFile.open(screen.folder / "DERIVED.TXT");
    currentRun = {.Media = Medium::textFile};
    RepStart({});
    {
      SectionFile file;
      for (Register number = 1; number <= LastRegister; number++)
        if (DescribeRecord(number).mainKey() && !IsInBackup(number) && number != AccIndexVc::number)
          file.records(number);
    }
    RepEnd();
    outputFile.close();
    return screen.folder.read("DERIVED.TXT");
  }

  TestDesktop screen;
};

TEST_F(NewCompany, CanBeWorkedWithAtOnce) {
  ASSERT_TRUE(MakeCompany(screen.folder / "A.ODB"));
  EXPECT_THAT(shownMessages, IsEmpty());
  EXPECT_TRUE(Exists<AccountVc>(Str<10>("1510")));
  EXPECT_EQ(DateToText({5, 1, 2026}), "2026-01-05");
  EXPECT_EQ(CountRecords(UserVc::number), 0) << "the first one is made on the machine itself";
  ASSERT_TRUE(CloseAllWindowsAndDb());
  EXPECT_FALSE(MakeCompany(screen.folder / "A.ODB")) << "never in the place of another one";
}

TEST_F(NewCompany, TheDemoIsThatOfASmallCompany) {
  ASSERT_TRUE(MakeCompany(screen.folder / "A.ODB"));
  ASSERT_TRUE(import(SourceFile("company/DEMO.TXT")));
  EXPECT_THAT(shownMessages, IsEmpty());
  EXPECT_GT(CountRecords(InvoiceVc::number), 100);
  str255 name = "DEMO";
  Record<AccessVc> rights;
  EXPECT_TRUE(LoginCheck(name, "demo", rights));
  EXPECT_FALSE(LoginCheck(name, "sales", rights));
  name = "SALES";
  EXPECT_TRUE(LoginCheck(name, "sales", rights));
  EXPECT_FALSE(MayUseWindowClass(118)) << "ledger transactions";
  EXPECT_FALSE(MayUseWindowClass(173)) << "persons, with their rights";
  EXPECT_FALSE(MayRunReport(6)) << "the general ledger";
  EXPECT_FALSE(MayRunReport(127)) << "a backup";
  EXPECT_FALSE(MayUseWindowClass(534) || MayRunDocument(19)) << "pay slips, which are posted";
  EXPECT_TRUE(MayUseWindowClass(348)) << "invoices";
}

// Figures on customers and goods from the ledger, and the same ones from open items, statistics and stock.
struct TradeFigures {
  m4val receivables, openItems, owedByStatistics, sales, soldByStatistics, stock, goodsInStock, unexplained;
  int transactions = 0;
  friend bool operator==(const TradeFigures &, const TradeFigures &) = default;
};
TradeFigures FiguresOfTrade() {
  const tLongDate first = D(2026, 1, 1), last = D(2026, 12, 31);
  const auto balance = [&](const char *account) { return AccountSums({account}).upTo(last).net(); };
  TradeFigures figures = {.receivables = balance("1510"), .stock = balance("1460"), .unexplained = balance("9999")};
  for (const char *account : {"3001", "3002", "3003", "3105", "3108", "3305", "3308", "3540", "8313"}) // 8313: interest
    figures.sales -= balance(account);
  for (auto &open : Walk<OpenInvVc>()) figures.openItems += open->BaseOpenVal;
  for (auto &customer : Walk<CustVc>()) {
    figures.owedByStatistics += StatisticsOfCustomer(customer->Code, first, last).receivables;
    figures.soldByStatistics += StatisticsOfCustomer(customer->Code, first, last).sales;
  }
  for (auto &item : Walk<ItemVc>()) figures.goodsInStock += GetStockLevel(item->Code).InStock * item->CostPrice;
  figures.transactions = CountRecords(TransactionVc::number);
  return figures;
}

TEST_F(NewCompany, TheDemoAgreesWithItsLedger) {
  ASSERT_TRUE(MakeCompany(screen.folder / "A.ODB"));
  ASSERT_TRUE(import(SourceFile("company/DEMO.TXT")));
  const TradeFigures figures = FiguresOfTrade();
  EXPECT_GT(figures.receivables, 0);
  EXPECT_EQ(figures.openItems, figures.receivables);
  EXPECT_EQ(figures.owedByStatistics, figures.receivables);
  EXPECT_EQ(figures.soldByStatistics, figures.sales);
  EXPECT_EQ(figures.goodsInStock, figures.stock);
  EXPECT_TRUE(figures.unexplained.isZero());

  ASSERT_TRUE(import(SourceFile("company/DEMO.TXT")));
  EXPECT_EQ(FiguresOfTrade(), figures) << "nothing counts twice";

  const auto saved = screen.folder.write("SAVED.TXT", backup());
  ASSERT_TRUE(CloseAllWindowsAndDb());
  ASSERT_TRUE(MakeCompany(screen.folder / "B.ODB"));
  ASSERT_TRUE(import(saved));
  EXPECT_EQ(FiguresOfTrade(), figures);
}

TEST_F(NewCompany, ABackupBecomesTheSameCompany) {
  ASSERT_TRUE(MakeCompany(screen.folder / "A.ODB"));
  import(SourceFile("company/DEMO.TXT"));
  Record<AccountVc> account = Find<AccountVc>(Str<10>("9999"));
  Recid id = account.id;
  DeleteRecord(AccountVc::number, account.buffer(), id); // this company does not want it
  const std::string first = backup(), workedOut = derived();
  const int indexed = CountRecords(AccIndexVc::number);
  ASSERT_TRUE(CloseAllWindowsAndDb());

  ASSERT_TRUE(MakeCompany(screen.folder / "B.ODB"));
  ASSERT_TRUE(import(screen.folder.write("FIRST.TXT", first)));
  EXPECT_THAT(shownMessages, IsEmpty());
  EXPECT_FALSE(Exists<AccountVc>(Str<10>("9999")));
  EXPECT_TRUE(backup() == first);
  EXPECT_TRUE(derived() == workedOut);
  EXPECT_GT(workedOut.size(), 10'000u);
  EXPECT_EQ(CountRecords(AccIndexVc::number), indexed);

  // When a backup is imported into a company that is in use, records that are not in the backup stay.
  Record<CustVc> customer;
  customer->Code = "MINE";
  StoreRecord(customer);
  screen.dialogs.answers = {desk::Answer::yes};
  import(screen.folder / "FIRST.TXT");
  EXPECT_TRUE(Exists<CustVc>(Str<20>("MINE")));
}

// The records of a damaged company are imported into a new one. DEFAULT.TXT may have changed since the first company
// was made, so the imported accounts have to replace those that the new company begins with.
TEST_F(NewCompany, WhatWasRecoveredOnceCanBeRecoveredAgain) {
  constexpr int damaged = 155;
  ASSERT_TRUE(MakeCompany(screen.folder / "A.ODB"));
  const auto saved = screen.folder.write("SAVED.TXT", backup(damaged));
  ASSERT_TRUE(CloseAllWindowsAndDb());

  std::string defaults = screen.folder.read("DEFAULT.TXT");
  const std::string section = "konto3\t\n", account = "\n1510\tAccounts receivable\t";
  defaults.replace(defaults.find(account), account.size(), "\n1510\tDebtors\t");
  defaults.insert(defaults.find(section) + section.size(), "1001\tOne more\n1002\tAnother one\n");
  screen.folder.write("DEFAULT.TXT", defaults);
  ASSERT_TRUE(MakeCompany(screen.folder / "B.ODB"));
  EXPECT_EQ(Find<AccountVc>(Str<10>("1510"))->Comment, "Debtors");
  ASSERT_TRUE(import(saved));
  EXPECT_EQ(Find<AccountVc>(Str<10>("1510"))->Comment, "Accounts receivable");
  EXPECT_THAT(backup(damaged), testing::AllOf(HasSubstr("\n1510\tAccounts receivable\t"), Not(HasSubstr("Debtors"))));
}

// The bikes B1 to B9 are received, and B4 and B5 are given away. Then old documents are deleted. The remaining
// documents no longer add up to the stock, so the backup has to contain the stock itself.
TEST_F(NewCompany, ABackupKnowsWhatDeletedDocumentsMoved) {
  const auto stock = [] {
    std::vector<std::string> all;
    for (auto &status : Walk<ItemStatusVc>())
      all.push_back(status->ItemCode.str() + " " + status->Location.str() + " " +
                    M4ValToText(status->InStock, 0).str() + " worth " +
                    M4ValToText(ValueOfStock(status->ItemCode).value, 2).str());
    for (auto &unit : Walk<SerialStatusVc>())
      if (!unit->SerialQty.isZero()) all.push_back(unit->SerialNo.str());
    return all;
  };
  const auto receive = [](int from, int to) {
    auto receipt = NewRecord<GoodsInVc>();
    receipt->TransDate = D(2026, 1, from), receipt->OKFlag = 1;
    for (int n = from; n <= to; n++)
      AddRow(*receipt, {.ItemCode = "BIKE", .Qty = 1, .SerialNr = "B" + std::to_string(n), .UnitCost = 7});
    EXPECT_EQ(InsertRecord(receipt), 0);
  };
  const auto giveAway = [](std::string_view unit, std::string_view item = "BIKE") { // the price is 0
    auto invoice = NewRecord<InvoiceVc>();
    invoice->CustCode = "1001", invoice->InvDate = invoice->TransDate = D(2026, 1, 20);
    invoice->UpdStock = invoice->OKFlag = 1;
    InvoiceVc::Row row;
    InitRegisterRow(row, SalesRow::item);
    row.ArtCode = item, row.Quant = 1, row.SerialNr = unit;
    AddRow(*invoice, row);
    EXPECT_EQ(InsertRecord(invoice), 0);
  };
  ASSERT_TRUE(MakeCompany(screen.folder / "A.ODB"));
  import(SourceFile("company/DEMO.TXT"));
  Record bike(ItemVc{.Code = "BIKE", .ItemType = ItemKind::stocked, .SerialMode = SerialMode::oneForEachUnit});
  EXPECT_EQ(InsertRecord(bike), 0);
  receive(1, 1), receive(2, 9), giveAway("B4"), giveAway("B5");
  EXPECT_THAT(backup(), Not(HasSubstr("itemstatus")));
  auto before = stock();

  LockDatesBlock dates = Settings<LockDatesBlock>();
  dates.DeletionDate = D(2026, 6, 30);
  StoreSettings(dates);
  RcVc spec{.rn = 22};
  spec.Opt1 = spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt6 = spec.Opt7 = spec.Opt8 = 1;
  const int deliveries = CountRecords(ShipVc::number), receipts = CountRecords(GoodsInVc::number);
  StartMaintenance(spec);
  EXPECT_LT(CountRecords(ShipVc::number), deliveries);
  EXPECT_LT(CountRecords(GoodsInVc::number), receipts);
  EXPECT_EQ(stock(), before);

  // The item was sold before it became a stocked item. This sale must not count as one from the stock.
  Record lock(ItemVc{.Code = "LOCK", .ItemType = ItemKind::plain, .Location = "MAIN"});
  EXPECT_EQ(InsertRecord(lock), 0);
  giveAway("", "LOCK");
  lock->ItemType = ItemKind::stocked;
  EXPECT_EQ(UpdateRecord(lock), 0);
  before = stock();
  EXPECT_THAT(before, testing::Contains(HasSubstr("LOCK MAIN 0 ")));

  const std::string text = backup();
  const auto saved = screen.folder.write("SAVED.TXT", text);
  ASSERT_TRUE(CloseAllWindowsAndDb());
  ASSERT_TRUE(MakeCompany(screen.folder / "B.ODB"));
  ASSERT_TRUE(import(saved));
  EXPECT_EQ(stock(), before);
  EXPECT_THAT(shownMessages, IsEmpty());

  giveAway("B1");
  const auto later = stock();
  screen.dialogs.answers = {desk::Answer::yes};
  ASSERT_TRUE(import(saved));
  EXPECT_EQ(stock(), later) << "the younger invoice is still there";

  // Without its first line, the file is no backup: its records are added to those of a company. A company without any
  // stock takes over the stock of the file. A company with stock keeps its own, and a message says so.
  const auto added = screen.folder.write("ADDED.TXT", text.substr(text.find('\n') + 1));
  ASSERT_TRUE(CloseAllWindowsAndDb());
  ASSERT_TRUE(MakeCompany(screen.folder / "C.ODB"));
  for (const bool hadStock : {false, true}) {
    shownMessages.clear();
    ASSERT_TRUE(import(added));
    EXPECT_EQ(stock(), before);
    std::string said;
    for (const ShownMessage &message : shownMessages) said += message.text;
    EXPECT_EQ(said.find("itemstatus") != said.npos && said.find("serialstatus") != said.npos, hadStock) << said;
  }
}

} // namespace
