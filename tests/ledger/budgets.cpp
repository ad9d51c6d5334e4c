// Budgets are typed, spread over their months, and cleared.
#include "ledger/books/budgets.h"

#include "classes/ledger.h"
#include "messages/Common.h"
#include "messages/Ledger.h"
#include "registers/BFVc.h"
#include "registers/ObjectVc.h"
#include "support/books.h"
#include "support/windows.h"
#include "windows/frame/commands.h"
#include "windows/records/fields.h"
#include "windows/records/records.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

class Budgets : public testing::Test {
protected:
  Budgets() {
    AddRules(BudgetRules());
    AddWindowRules(BudgetWindowRules());
    AddRecordCommands(LedgerCommands());
    AddWorks(BudgetWorks());
    maintenances.add(BudgetMaintenances());
  }

  void open(int windowClass) {
    window = OpenWindowOfClass(windowClass, {.another = true});
    NewRecordInWindow(window);
  }
  void type(int field, std::string_view text) {
    ASSERT_TRUE(FocusField(window, field));
    ASSERT_TRUE(MayEditFocusField(window, false));
    windows.retype(window, text);
    CommitFieldEdit(window);
  }
  template <class T, class Field> void type(Field T::*field, std::string_view text) {
    type(FieldNumber(window, field), text);
  }
  template <class Row, class Field> void type(int row, Field Row::*column, std::string_view text) {
    type(CellNumber(window, row, column), text);
  }
  template <class T> static std::vector<m4val> firstSums(const T &budget) {
    const auto rows = RowsOf(budget);
    return {rows[0].Sum, rows[1].Sum, rows[2].Sum, rows[3].Sum};
  }

  OpenWindows windows;
  Books books;
  Window window = 0;
};

TEST_F(Budgets, SpreadAYearByTheWeightsOfADistribution) {
  open(BudgetDistClass);
  type(&BFVc::Code, "Q");
  for (int row = 0; const char *weight : {"1", "1", "2"}) type(row++, &BFVc::Row::Weight, weight);
  EXPECT_EQ(Shown<BFVc>(window).Total, 4);
  ASSERT_TRUE(StoreRecordOfWindow(window));

  open(BudgetClass);
  type(&BudgetVc::Account, "4010");
  type(&BudgetVc::BFCode, "Q");
  type(&BudgetVc::YearSum, "1000");
  type(0, &BudgetVc::Row::StartDate, "7/1/2005");
  type(0, &BudgetVc::Row::Adjust, "10");
  TellMenuItem(window, 1);
  EXPECT_THAT(firstSums(Shown<BudgetVc>(window)), ElementsAre(260, 250, 500, Blank));
  EXPECT_EQ(Shown<BudgetVc>(window).Total, 1010);
  type(3, &BudgetVc::Row::Sum, "90");
  ASSERT_TRUE(StoreRecordOfWindow(window));

  const auto budget = Find<BudgetVc>("4010", "");
  EXPECT_EQ(budget->Comment, "Purchases");
  EXPECT_EQ(budget->Total, 1100);
  ASSERT_EQ(budget.rows().size(), 6u) << "what is left of the fiscal year";
  EXPECT_EQ(budget.rows()[5].StartDate, D(2005, 12, 1));
  EXPECT_EQ(budget->EndDate, D(2005, 12, 31));
}

TEST_F(Budgets, SpreadEvenlyWithoutADistributionAndAddUpToTheCent) {
  Record<BFVc> odd(BFVc{.Code = "ODD"});
  for (int weight = 1; weight <= 12; weight++) AddRow(*odd, {.Weight = weight});
  StoreRecord(odd);
  for (const char *distribution : {"", "ODD"})
    for (const m4val &sum : {m4val(36000), m4val(4600000), "0.05"_m, "-1234.57"_m}) {
      Record<BudgetVc> budget(BudgetVc{.BFCode = distribution, .YearSum = sum});
      GiveMonths(*budget, D(2005, 1, 1));
      SpreadBudgetRows(*budget);
      EXPECT_EQ(budget->Total, sum) << distribution;
      EXPECT_EQ(budget.rows()[0].Sum, M4ValRound(sum / (*distribution ? 78 : 12), 2));
      EXPECT_EQ(budget.rows()[12].Sum, Blank);
    }
}

// During the year, the user adds the next year to the budget, below its last month. This year's months keep their
// amounts when the next year's sum is spread.
TEST_F(Budgets, GetTheNextYearBelowTheLastMonth) {
  open(BudgetClass);
  type(&BudgetVc::Account, "4010");
  type(&BudgetVc::YearSum, "1200");
  type(0, &BudgetVc::Row::StartDate, "1/1/2004");
  TellMenuItem(window, 1);
  ASSERT_TRUE(StoreRecordOfWindow(window));
  ASSERT_TRUE(LockRecordForEdit(window));
  type(12, &BudgetVc::Row::StartDate, "1/1/2005");
  type(&BudgetVc::YearSum, "2400");
  TellMenuItem(window, 1);
  ASSERT_TRUE(StoreRecordOfWindow(window));
  const auto budget = Find<BudgetVc>("4010", "");
  ASSERT_EQ(budget.rows().size(), 24u);
  EXPECT_EQ(budget->EndDate, D(2005, 12, 31));
  EXPECT_EQ(budget->Total, 3600);
  EXPECT_EQ(BudgetBetween<BudgetVc>("4010", "", D(2004, 12, 1), D(2005, 1, 31)), 300);
}

// A budget with a mistyped account or object is refused, as no report would ever find it.
TEST_F(Budgets, AreForAccountsAndObjectsThatExist) {
  for (const char *code : {"SHOP", "P1"}) {
    Record<ObjectVc> object(ObjectVc{.Code = code});
    StoreRecord(object);
  }
  const auto store = [](std::string_view account, std::string_view objects, std::string_view distribution = {}) {
    Record<BudgetVc> budget(BudgetVc{.Account = account, .Objects = objects, .BFCode = distribution});
    return InsertRecord(budget) ? shownMessages.back().number : 0;
  };
  EXPECT_EQ(store("XYZ", ""), msg::UnknownAccount);
  EXPECT_EQ(store("4010", "SHPO"), msg::UnknownObjects);
  EXPECT_EQ(store("4010", "", "X"), msg::UnknownCode);
  EXPECT_EQ(store("4010", "SHOP,P1"), 0);
  EXPECT_TRUE(Exists<BudgetVc>("4010", "P1,SHOP")) << "as reports ask for it";
  EXPECT_EQ(store("4010", "SHOP.P1"), msg::RecordExists);

  Record<BudgetVc> imported(BudgetVc{.Account = "4010", .Objects = "SHOP,P1", .YearSum = 7});
  StoreImportedRecord(BudgetVc::number, imported.buffer(), {.overwrite = true});
  EXPECT_EQ(Find<BudgetVc>("4010", "P1,SHOP")->YearSum, 7);
  EXPECT_EQ(CountRecords(BudgetVc::number), 1);
}

TEST_F(Budgets, AreRevisedFromWhatTheAccountGot) {
  for (const auto &[date, amount] : {std::pair(D(2005, 1, 31), 100), {D(2005, 2, 1), 200}, {D(2005, 12, 31), 300}}) {
    auto transaction = NewTransaction(date, {OnAccount("4010", amount), OnAccount("1910", -amount)});
    ASSERT_EQ(InsertRecord(transaction), 0);
  }
  open(RevBudgetClass);
  const RevBudgetVc &budget = Shown<RevBudgetVc>(window);
  type(&RevBudgetVc::Account, "4010");
  type(&RevBudgetVc::StartDate, "1/1/2005");
  type(2, &RevBudgetVc::Row::Adjust, "-5");
  TellMenuItem(window, 1);
  EXPECT_THAT(firstSums(budget), ElementsAre(Blank, Blank, -5, Blank)) << "without a percentage";
  type(&RevBudgetVc::Percent, "10");
  TellMenuItem(window, 1);
  EXPECT_THAT(firstSums(budget), ElementsAre(110, 220, -5, 0));
  EXPECT_EQ(budget.Total, 655);
  type(&RevBudgetVc::Percent, "2.5");
  TellMenuItem(window, 1);
  EXPECT_THAT(firstSums(budget), ElementsAre(m4val("102.5"), 205, -5, 0));
}

TEST_F(Budgets, AreClearedForSomeObjectsOrForAll) {
  for (const char *objects : {"", "A", "A,B"}) {
    Record<BudgetVc> budget;
    *budget = {.Account = "4010", .Objects = objects, .BFCode = "Q", .YearSum = 12, .Total = 12};
    AddRow(*budget, {.StartDate = D(2005, 1, 1), .Adjust = "1", .Sum = 12});
    StoreRecord(budget);
  }
  const auto totalsAfter = [](const RcVc &spec) {
    currentRun = spec;
    RunMaintenance();
    std::vector<m4val> totals;
    for (const auto &budget : Walk<BudgetVc>()) totals.push_back(budget->Total);
    return totals;
  };
  EXPECT_THAT(totalsAfter({.rn = 2}), ElementsAre(12, 12, 12)) << "revised ones";
  RcVc ofObjects = {.rn = 1};
  ofObjects.Opt2 = 1, ofObjects.SelText4 = "B,A";
  EXPECT_THAT(totalsAfter(ofObjects), ElementsAre(12, 12, Blank));
  EXPECT_THAT(totalsAfter({.rn = 1}), ElementsAre(Blank, Blank, Blank));
  auto cleared = Find<BudgetVc>("4010", "A");
  SpreadBudgetRows(*cleared);
  EXPECT_EQ(cleared->Total, Blank) << "nothing is left to spread";
  EXPECT_EQ(cleared.rows()[0].StartDate, D(2005, 1, 1));
}

} // namespace
