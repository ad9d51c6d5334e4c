// Balances and the account index. With them, sums and rows of an account are found without reading all transactions.
#include "ledger/books/balances.h"

#include "blocks/CompanyBlock.h"
#include "blocks/LockDatesBlock.h"
#include "ledger/books/accountindex.h"
#include "ledger/books/monthtotals.h"
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "registers/AccIndexVc.h"
#include "registers/ObjectVc.h"
#include "support/books.h"

#include <gmock/gmock.h>
#include <map>
#include <random>
#include <set>

namespace {

TEST(MonthTotals, RunOnFromMonthToMonth) {
  const OwnedHandle data(M4NewHandle(0));
  MonthTotals totals(data.get(), 4);
  const auto month = [](int year, int month) { return MonthIndex(D(year, month, 1)); };
  const auto cell = [&](int number) { // the amounts are stored after 4 bytes for the first month
    return reinterpret_cast<const m4val *>(static_cast<const char *>(M4HandleData(data.get())) + 4)[number];
  };
  EXPECT_EQ(totals.at(0, month(1997, 3)), 0);

  totals.add(0, month(1997, 3), 100);
  totals.add(2, month(1997, 3), Blank);
  EXPECT_EQ(M4GetHandleSize(data.get()), 4 + 4 * 16);
  EXPECT_EQ(cell(0), 100);
  EXPECT_EQ(cell(1), Blank);
  EXPECT_EQ(cell(2), 0);

  totals.add(0, month(1997, 1), 50);
  totals.add(0, month(1997, 6), 10);
  const std::pair<int, int> expected[] = {{1, 50}, {2, 50}, {3, 150}, {4, 150}, {5, 150}, {6, 160}, {12, 160}};
  for (const auto &[number, sum] : expected) EXPECT_EQ(totals.at(0, month(1997, number)), sum) << number;
  EXPECT_EQ(totals.at(0, month(1996, 12)), 0);
  EXPECT_EQ(totals.at(1, month(1997, 6)), 0);
  EXPECT_EQ(totals.between(0, month(1997, 2), month(1997, 4)), 100);
}

class Balances : public testing::Test {
protected:
  static m4val net(const AccountFilter &filter, const tLongDate &date) { return AccountSums(filter).upTo(date).net(); }
  static void insert(Record<TransactionVc> transaction) {
    EXPECT_EQ(InsertRecord(transaction), 0) << (shownMessages.empty() ? 0 : shownMessages.back().number);
  }
  Company company;
  Books books;
};

TEST_F(Balances, OfObjectsVatCodesAndCurrencies) {
  for (const char *code : {"A", "B"}) {
    Record<ObjectVc> object;
    object->Code = code;
    StoreRecord(object);
  }
  auto sale = OnAccount("3010", -80, "A,B");
  sale.VATCode = "1";
  auto cash = OnAccount("1910", 80);
  cash.CurncyCode = "USD";
  cash.CurDebit = 10;
  auto struckOut = OnAccount("4010", 5);
  struckOut.Excluded = 1;
  insert(NewTransaction(D(2005, 3, 10), {sale, cash, struckOut}));
  insert(NewTransaction(D(2005, 3, 20), {OnAccount("3010", -1, "A"), OnAccount("1910", 1)}));

  EXPECT_EQ(CountRecords(BalanceVc::number), 6);
  EXPECT_EQ(AccountSums({"3010"}).upTo(D(2005, 3, 31)).credit, 81);
  EXPECT_EQ(net({"3010", "A"}, D(2005, 3, 31)), -81);
  EXPECT_EQ(net({"3010", "B"}, D(2005, 3, 31)), -80);
  EXPECT_EQ(net({"3010", "1::"}, D(2005, 3, 31)), -80);
  EXPECT_EQ(net({"1910", "USD::"}, D(2005, 3, 31)), 10);
  // Balances are stored for whole months and single objects. So a sum up to a day within a month, for several objects
  // or in a currency is worked out from the transactions.
  EXPECT_EQ(net({"3010"}, D(2005, 3, 9)), 0);
  EXPECT_EQ(net({"3010"}, D(2005, 3, 19)), -80);
  EXPECT_EQ(net({"3010", "A,B"}, D(2005, 12, 31)), -80);
  EXPECT_EQ(net({"1910", "", "USD"}, D(2005, 3, 15)), 10);
  EXPECT_EQ(AccountSums({"3010"}).between(D(2005, 3, 11), D(2005, 4, 3)).net(), -1);
  EXPECT_EQ(AccountSums({"3010"}).upTo({}).debit, Blank);
}

TEST_F(Balances, SimulationsCountOnlyWhenTheyAreAskedFor) {
  Record<SimulationVc> simulation;
  simulation->SerNr = -1;
  simulation->TransDate = D(2005, 3, 10);
  AddRow(*simulation, {.Account = "1910", .Debit = 100, .Credit = Blank});
  AddRow(*simulation, {.Account = "3010", .Debit = Blank, .Credit = 100});
  ASSERT_EQ(InsertRecord(simulation), 0);
  for (const tLongDate &date : {D(2005, 3, 15), D(2005, 3, 31)}) {
    EXPECT_EQ(net({"1910"}, date), 0);
    EXPECT_EQ(net({.account = "1910", .simulations = true}, date), 100);
  }

  EXPECT_TRUE(RunRecordAction(RecordActions::simulationToTransaction, SimulationVc::number, simulation.id));
  EXPECT_EQ(CountRecords(SimulationVc::number), 0);
  EXPECT_EQ(net({"1910"}, D(2005, 3, 31)), 100);
  EXPECT_EQ(net({.account = "1910", .simulations = true}, D(2005, 3, 31)), 100);
}

TEST_F(Balances, AnAccountAmountBelongsToOneObjectOrToNone) {
  for (const char *objects : {"", "A", "A,B"}) {
    Record<AccAmountVc> amounts;
    amounts->SerNr = CountRecords(AccAmountVc::number) + 1;
    amounts->TransDate = D(2005, 3, 10);
    amounts->Objects = objects;
    AddRow(*amounts, {.Account = "1910", .Debit = 100, .Credit = Blank});
    InsertRecordUnchecked(amounts);
  }
  for (const tLongDate &date : {D(2005, 3, 15), D(2005, 3, 31)}) {
    EXPECT_EQ(net({"1910"}, date), 100);
    EXPECT_EQ(net({"1910", "A"}, date), 100);
  }
}

TEST_F(Balances, TheIndexFollowsWhatBecomesOfATransaction) {
  insert(NewTransaction(D(2005, 3, 10), {OnAccount("4010", 10), OnAccount("1910", -10), OnAccount("1910", 0)}));
  EXPECT_EQ(CountRecords(AccIndexVc::number), 2);
  auto transaction = Find<TransactionVc>(60, 1);
  ASSERT_TRUE(transaction) << "in the fiscal year 2005";
  const TransactionVc::ChangeRow moved = {.DateCode = "ME", .IndexDate = D(2005, 3, 10)};
  AddRow(*transaction, RowAs<const TransactionVc::Row>(moved));
  AddRow(*transaction, OnAccount("3010", 0));
  transaction->TransDate = D(2005, 4, 10);
  ASSERT_EQ(UpdateRecord(transaction), 0);
  EXPECT_EQ(CountRecords(AccIndexVc::number), 5);
  EXPECT_FALSE(Exists(AccIndexVc::By::main, "3010", D(2005, 3, 10)));
  EXPECT_EQ(net({"4010"}, D(2005, 3, 15)), 0);
  EXPECT_EQ(net({"4010"}, D(2005, 4, 15)), 10);

  // After the deletion, another transaction gets the same number and date.
  DeleteRecord(TransactionVc::number, transaction.buffer(), transaction.id);
  ASSERT_EQ(CountRecords(TransactionVc::number), 1) << "after the deletion date";
  DeleteRecordById(transaction);
  EXPECT_EQ(net({"4010"}, D(2005, 4, 15)), 0);
  insert(NewTransaction(D(2005, 4, 10), {OnAccount("4010", 7), OnAccount("1910", -7)}));
  EXPECT_EQ(net({"4010"}, D(2005, 4, 15)), 7);
}

TEST_F(Balances, ShareTheFateOfTheirHold) {
  const auto sale = [] { insert(NewTransaction(D(2005, 3, 10), {OnAccount("1910", 10), OnAccount("3010", -10)})); };
  BeginDbUpdate();
  sale();
  EXPECT_EQ(net({"1910"}, D(2005, 3, 31)), 10) << "before the hold has ended";
  sale();
  ASSERT_TRUE(EndDbUpdate());

  BeginDbUpdate();
  sale();
  Record<TransactionVc> tooLarge;
  for (int row = 0; row < 1000; row++) AddRow(*tooLarge, {});
  StoreRecord(tooLarge);
  ASSERT_FALSE(EndDbUpdate());

  sale();
  company.reopen();
  EXPECT_EQ(CountRecords(TransactionVc::number), 3);
  EXPECT_EQ(net({"1910"}, D(2005, 3, 31)), 30);
}

// After thousands of random changes, balances and account index must be the same as if they were made anew from all
// transactions.
TEST_F(Balances, EqualARecountAfterThousandsOfChanges) {
  std::mt19937 random(7);
  const auto below = [&](int limit) { return static_cast<int>(random() % limit); };
  static constexpr const char *accounts[] = {"1510", "1910", "2440", "3010", "4010"};
  static constexpr const char *lists[] = {"", "A", "B", "A,B", "C"};
  for (const char *code : {"A", "B", "C"}) {
    Record<ObjectVc> object;
    object->Code = code;
    StoreRecord(object);
  }
  const auto fill = [&](TransactionVc &transaction) {
    transaction.TransDate = DateAddDays(D(2004, 1, 1), below(730));
    while (!RowsOf(transaction).empty()) RemoveRow(transaction, 0);
    m4val rest;
    for (int row = below(4); row >= 0; row--) {
      const m4val amount = m4val(below(20000) - 10000) / 100;
      auto next = OnAccount(accounts[below(5)], amount, lists[below(5)]);
      next.VATCode = below(2) ? "1" : "";
      if (below(4) == 0) next.CurncyCode = "USD", next.CurDebit = next.Debit / 8, next.CurCredit = next.Credit / 8;
      next.Excluded = below(8) == 0;
      if (!next.Excluded) rest += amount;
      AddRow(transaction, next);
    }
    AddRow(transaction, OnAccount("1910", -rest));
  };

  CompanyBlock settings; // transactions after `ChangeAfterDate` may be changed in place
  settings.AllowLateChanges = 1;
  StoreSettings(settings);
  LockDatesBlock dates = {.ChangeAfterDate = D(2003, 12, 31)};
  StoreSettings(dates);

  std::vector<Recid> ids;
  std::optional<DbUpdate> together; // sometimes many changes are one hold (committed together)
  for (int step = 0; step < 5000; step++) {
    if (below(30) == 0) together ? together.reset() : void(together.emplace());
    Record<TransactionVc> transaction;
    tLongDate before;
    const int which = ids.empty() ? 0 : below(static_cast<int>(ids.size()));
    switch (ids.size() < 50 ? 0 : below(5)) {
    case 0:
    case 3:
      transaction->Number = -1;
      fill(*transaction);
      ASSERT_EQ(InsertRecord(transaction), 0);
      ids.push_back(transaction.id);
      break;
    case 1:
      ASSERT_TRUE(ReadRecordById(TransactionVc::number, transaction.id = ids[which], transaction.buffer()));
      before = transaction->TransDate;
      fill(*transaction);
      if (below(2) == 0) transaction->TransDate = before; // else it may move to the other year and get a new number
      ASSERT_EQ(UpdateRecord(transaction), 0);
      break;
    case 2:
      ASSERT_TRUE(ReadRecordById(TransactionVc::number, transaction.id = ids[which], transaction.buffer()));
      DeleteRecordById(transaction);
      ids.erase(ids.begin() + which);
      break;
    case 4: // refused: it does not balance
      ASSERT_TRUE(ReadRecordById(TransactionVc::number, transaction.id = ids[which], transaction.buffer()));
      AddRow(*transaction, OnAccount("3010", 1));
      ASSERT_NE(UpdateRecord(transaction), 0);
    }
  }
  together.reset();
  company.reopen();

  using Name = std::pair<std::string, std::string>;
  std::map<Name, std::map<int, m4val>> debits, credits; // by month
  std::map<std::string, std::map<int, m4val>> nets;     // by day
  using Entries = std::multiset<std::tuple<tLongDate, std::int32_t, m4val>>;
  std::map<std::string, Entries> rows;
  for (const auto &transaction : Walk<TransactionVc>())
    for (const auto &row : transaction.rows()) {
      if (row.Excluded) continue;
      std::set<std::string> keys = {""};
      for (const auto &object : ObjectsIn(row.Objects)) keys.insert(object.str());
      if (!row.VATCode.empty()) keys.insert(row.VATCode.str() + "::");
      for (const std::string &key : keys) {
        debits[{row.Account.str(), key}][MonthIndex(transaction->TransDate)] += row.Debit;
        credits[{row.Account.str(), key}][MonthIndex(transaction->TransDate)] += row.Credit;
      }
      if (!row.CurncyCode.empty()) {
        debits[{row.Account.str(), "USD::"}][MonthIndex(transaction->TransDate)] += row.CurDebit;
        credits[{row.Account.str(), "USD::"}][MonthIndex(transaction->TransDate)] += row.CurCredit;
      }
      rows[row.Account.str()].insert({transaction->TransDate, transaction->Number, row.Debit - row.Credit});
      nets[row.Account.str()][DateToDayNumber(transaction->TransDate)] += row.Debit - row.Credit;
    }
  EXPECT_EQ(debits.size(), static_cast<std::size_t>(CountRecords(BalanceVc::number)));
  for (const auto &[name, months] : debits) {
    const AccountSums sums({name.first, name.second});
    DebitAndCredit expected = {0, 0};
    for (tLongDate end = D(2004, 1, 31); end.year < 2006;
         end = DateAddDays(DateAddMonths({1, end.month, end.year}, 2), -1)) {
      expected += {debits[name][MonthIndex(end)], credits[name][MonthIndex(end)]};
      EXPECT_EQ(sums.upTo(end).debit, expected.debit) << name.first << name.second;
      EXPECT_EQ(sums.upTo(end).credit, expected.credit) << name.first << name.second;
    }
  }
  for (const auto &[account, days] : nets) {
    Entries indexed;
    ReadAccount(account, D(2004, 1, 1), D(2005, 12, 31), [&](const LedgerSource &source, const AccountEntry &entry) {
      indexed.insert({source.date, source.number, entry.net()});
    });
    EXPECT_TRUE(indexed == rows[account]) << account;
    m4val expected;
    for (const auto &[day, net] : days) {
      expected += net;
      EXPECT_EQ(this->net({account}, DayNumberToDate(day)), expected) << account;
    }
  }
}

} // namespace
