// Balance sheets, income statements and lists of formulas.
#include "reports/reports.h"

#include "blocks/CompanyBlock.h"
#include "blocks/CurrencyBlock.h"
#include "blocks/KeyFigures2Block.h"
#include "blocks/KeyFiguresBlock.h"
#include "ledger/books/budgets.h"
#include "messages/Common.h"
#include "registers/BalRowVc.h"
#include "registers/ExchRateVc.h"
#include "registers/ResRow2Vc.h"
#include "registers/ResRowVc.h"
#include "values/AccountChoice.h"
#include "values/AmountUnit.h"
#include "values/Comparison.h"

namespace {

enum { accounts = 1, sum, heading };

template <class T> void PutRow(const BalRowVc &fields) {
  Record<T> row;
  static_assert(sizeof(T) == sizeof fields);
  std::memcpy(row.buffer(), &fields, sizeof fields);
  StoreRecord(row);
}

template <class Block> void PutFormulas(std::vector<KeyFiguresBlock> formulas) {
  StoreBlock(Block::number, formulas.data(), formulas.size() * sizeof formulas[0]);
}

class Statements : public BooksReport {
protected:
  Statements() {
    auto &signs = RememberedSettings<CompanyBlock>();
    signs.StatementSign1 = signs.StatementSign3 = signs.StatementSign4 = 1;
    addObject("NORTH", "DEP");
    addObject("SOUTH", "DEP");
    post(D(2004, 3, 9), {OnAccount("1910", 50), OnAccount("3010", -50)});
    post(D(2005, 2, 10), {OnAccount("1510", 125), OnAccount("3010", -100, "NORTH"), OnAccount("2610", -25)});
    post(D(2005, 3, 5), {OnAccount("1910", 200), OnAccount("3010", -150, "NORTH"), OnAccount("3010", -50)});
    post(D(2005, 3, 31), {OnAccount("4010", 80), OnAccount("1910", -80)});

    PutRow<BalRowVc>({1, "", "ASSETS", heading});
    PutRow<BalRowVc>({2, "1999:1000", "Money", accounts});
    PutRow<BalRowVc>({3, "2000:2999", "", accounts, AccountKind::liability, 0, 0, "3000:"});
    PutRow<BalRowVc>({4, "3,9", "Owed", sum, AccountKind::liability});
    PutRow<ResRowVc>({10, "3000:3999", "Sales", accounts, AccountKind::income});
    PutRow<ResRowVc>({20, "3000:4999, -3010", "Costs", accounts, AccountKind::income});
    PutRow<ResRowVc>({30, "10,20", "Result", sum, AccountKind::income});

    Record<BudgetVc> budget;
    budget->Account = "3010";
    budget->EndDate = D(2005, 3, 31);
    for (const int month : {2, 3}) AddRow(*budget, {.StartDate = D(2005, month, 1), .Sum = -160});
    StoreRecord(budget);
  }
};

TEST_F(Statements, ListAccountsAndSumTheirRows) {
  EXPECT_EQ(linesOf(21), (Lines{"||Opening|Change|Closing|", "ASSETS|", "Money|", "1910|Cash|50.00|120.00|170.00|",
                                "1510|Receivables|125.00|0.00|125.00|", "Total Money||175.00|120.00|295.00|",
                                "Owed||175.00|120.00|295.00|"}));
  EXPECT_EQ(
      linesOf(22, [](RcVc &spec) { spec.Opt129 = AccountChoice::totalsOnly; }),
      (Lines{"||Period|Year to date|", "Sales||200.00|300.00|", "Costs||-80.00|-80.00|", "Result||120.00|220.00|"}));
  EXPECT_THAT(linesOf(48), ElementsAre("||Period|Year to date|", "The statement has no rows|"));
  PutRow<ResRow2Vc>({1, "3010", "", accounts});
  PutRow<ResRow2Vc>({2, "1, -1, - 1", "Turned", sum});
  EXPECT_EQ(linesOf(48).back(), "Turned||200.00|300.00|");
}

TEST_F(Statements, CompareWithWhatTheirHeadingsName) {
  const struct {
    int report, comparison;
    bool inPercent;
    Lines lines;
  } cases[] = {
      {21, Comparison::earlierYear, false, {"||050301:050331|040301:040331|", "Owed||295.00|50.00|"}},
      {21, Comparison::twoPeriods, true, {"||050301:050331|040301:040331|", "Owed||295.00|50.00|"}},
      {21, Comparison::budget, false, {"||Opening|Closing|Budget|", "Owed||175.00|295.00|335.00|"}},
      {22, Comparison::earlierYear, false, {"||Last year|This year|Difference|", "Result||50.00|120.00|70.00|"}},
      {22, Comparison::twoPeriods, false, {"||050301:050331|040301:040331|", "Result||120.00|50.00|"}},
      {22, Comparison::budget, true, {"||Budget|Actual|Difference|", "Result||160.00|120.00|-25%|"}},
      {22, Comparison::revisedBudget, true, {"||Rev. budget|Actual|Difference|", "Result|||120.00||"}},
  };
  for (const auto &asked : cases) {
    const Ask ask = [&](RcVc &spec) { spec.Opt83 = std::int16_t(asked.comparison), spec.Opt2 = asked.inPercent; };
    EXPECT_EQ(starting({"||", "Owed", "Result"}, linesOf(asked.report, ask)), asked.lines);
  }
}

TEST_F(Statements, ShareABudgetOutSoThatItsHalvesMakeTheWhole) {
  EXPECT_EQ(BudgetBetween<BudgetVc>("3010", "", D(2005, 2, 1), D(2005, 2, 14)), -80);
  EXPECT_EQ(BudgetBetween<BudgetVc>("3010", "", D(2005, 3, 9), D(2005, 3, 9)), m4val("-5.16"));
  for (tLongDate cut = D(2005, 1, 30); cut < D(2005, 4, 2); cut = DateAddDays(cut, 1))
    EXPECT_EQ(BudgetBetween<BudgetVc>("3010", "", {}, cut) +
                  BudgetBetween<BudgetVc>("3010", "", DateAddDays(cut, 1), D(2005, 12, 31)),
              -320);
}

// Many companies have budgets only for their departments. An account without a budget of its own then has the sum of
// these.
TEST_F(Statements, SumTheBudgetsOfDepartmentsOnce) {
  addObject("P1", "PRJ"), addObject("P2", "PRJ"), addObject("LOOSE");
  std::map<std::string, std::map<std::string, m4val>> expected; // by object type
  const auto plan = [&](std::string_view type, std::string_view objects, int sum) {
    Record<BudgetVc> budget(BudgetVc{.Account = "4010", .Objects = objects, .EndDate = D(2005, 12, 31)});
    for (int month = 1; month <= 12; month++) AddRow(*budget, {.StartDate = D(2005, month, 1), .Sum = sum});
    StoreRecord(budget);
    expected[std::string(type)][std::string(objects)] = sum;
  };
  const auto ofMarch = [](std::string_view objects = {}) {
    return BudgetBetween<BudgetVc>("4010", objects, D(2005, 3, 1), D(2005, 3, 31));
  };
  const auto total = [&](const std::string &type) {
    m4val sum;
    for (const auto &[objects, amount] : expected[type]) sum += amount;
    return sum;
  };
  plan("", "LOOSE", 7);
  EXPECT_EQ(ofMarch(), total(""));
  plan("PRJ", "P1", 900), plan("PRJ", "P2", 1000);
  EXPECT_EQ(ofMarch(), total("PRJ"));
  plan("DEP", "NORTH", 100), plan("DEP", "SOUTH", 200);
  plan("several", "NORTH,P1", 50);
  EXPECT_EQ(ofMarch(), total("PRJ")) << "departments share out a part of the same money";
  EXPECT_EQ(ofMarch("P1"), 900);
  const Ask againstBudget = [](RcVc &spec) { spec.Opt83 = Comparison::budget; };
  EXPECT_THAT(linesOf(22, againstBudget), testing::Contains("4010|Purchases|-1900.00|-80.00|1820.00|"));
  addObject("WEST", "DEP"), plan("DEP", "WEST", -9000);
  EXPECT_EQ(ofMarch(), total("DEP")) << "on either side";
  plan("own", "", 250);
  EXPECT_EQ(ofMarch(), 250);
}

TEST_F(Statements, ShowAmountsAndBudgetsInAnotherCurrency) {
  CurrencyBlock currencies[] = {{.CurrencyCode = "EUR"}};
  StoreBlock(CurrencyBlock::number, currencies, sizeof currencies);
  for (const auto &[day, rate] : {std::pair(D(2005, 2, 1), 800), {D(2005, 3, 1), 1000}}) {
    Record<ExchRateVc> stored(ExchRateVc{.CurncyCode = "EUR", .TransDate = day, .ExchRate = rate});
    StoreRecord(stored);
  }
  const Ask inEuro = [](RcVc &spec) {
    spec.Opt83 = Comparison::budget, spec.RcCurrency = "EUR", spec.sStartDate = D(2005, 2, 1);
  };
  EXPECT_THAT(linesOf(22, inEuro), testing::Contains("Total Sales||36.00|32.50|-3.50|"))
      << "100 / 8 + 200 / 10, 160 of each";
  linesOf(22, [](RcVc &spec) { spec.RcCurrency = "ERU"; });
  EXPECT_EQ(shownMessages.back().number, msg::CurrencyNotValid);
}

TEST_F(Statements, FilterAccountsByTheirSignAndCountOneSide) {
  PutRow<ResRow2Vc>({1, "3000:4999", "Gains", accounts, 0, 0, 2});
  PutRow<ResRow2Vc>({2, "3000:4999", "Losses", accounts, 0, 0, 1});
  PutRow<BalRowVc>({5, "1910", "Paid out", accounts, 0, 2});
  const Ask totals = [](RcVc &spec) { spec.Opt129 = AccountChoice::totalsOnly; };
  EXPECT_THAT(without(1, linesOf(48, totals)), ElementsAre("Gains||-200.00|-300.00|", "Losses||80.00|80.00|"));
  EXPECT_EQ(linesOf(21, totals).back(), "Paid out||0.00|-80.00|-80.00|");
}

TEST_F(Statements, BreakAccountsDownByObject) {
  const auto byDepartment = [](bool withRest) {
    return starting({"NORTH", "SOUTH", "|W", "|T", "Result"},
                    linesOf(22, [&](RcVc &spec) { spec.SelText6 = "DEP", spec.Opt3 = withRest; }));
  };
  EXPECT_THAT(byDepartment(true), testing::IsSupersetOf({"NORTH||150.00|250.00|", "|Without object|50.00|50.00|",
                                                         "|Total objects|200.00|300.00|", "Result||120.00|220.00|"}));
  EXPECT_EQ(byDepartment(false).back(), "Result||150.00|250.00|");

  addObject("P1", "PRJ");
  post(D(2005, 3, 20), {OnAccount("1910", 30), OnAccount("3010", -30, "NORTH,P1")});
  const Ask ofProject = [](RcVc &spec) { spec.SelText6 = "DEP", spec.SelText4 = "P1"; };
  EXPECT_THAT(starting({"NORTH", "Result"}, linesOf(22, ofProject)),
              testing::Each(testing::EndsWith("||30.00|30.00|")));
}

TEST_F(Statements, SayThatTheyDivideOnlyWhenTheyDo) {
  const Ask inPercent = [](RcVc &spec) { spec.Opt127 = AmountUnit::keyFigure, spec.sStartDate.month = 1; };
  PutFormulas<KeyFiguresBlock>({{"S", "", R"(-Change("3010"))"}, {"DIV", "", R"(KeyFigure("S"))"}});
  EXPECT_THAT(starting({"||", "Result", "Amounts"}, linesOf(22, inPercent)),
              ElementsAre("||Year to date (key fig.)|", "Result||73.3|", "Amounts are divided by|300.00|"));
  EXPECT_THAT(starting({"||", "Amounts"}, linesOf(21, inPercent)), ElementsAre("||Opening|Change|Closing|"));
  PutFormulas<KeyFiguresBlock>({{"DIV", "", "0"}});
  EXPECT_THAT(starting({"||", "Result", "Amounts"}, linesOf(22, inPercent)),
              ElementsAre("||Year to date|", "Result||220.00|"));
}

TEST_F(Statements, OfFormulasUseTheValuesFurtherUp) {
  std::vector<KeyFiguresBlock> formulas(100, {"", "Heading"});
  formulas.insert(formulas.end(), {{"S", "", R"(-Change("3010"))"},
                                   {"Z", "", R"(KeyFigure("S") / 3)"},
                                   {"B", "", R"(KeyFigure("Z") * 3 + KeyFigure("A"))"},
                                   {"NONE", "", R"(5 + 1 / Change("1510"))"},
                                   {"A", "", "7"}});
  PutFormulas<KeyFiguresBlock>(formulas);
  EXPECT_THAT(linesOf(19, [](RcVc &spec) { spec.SelText1 = "Z:NONE"; }),
              ElementsAre("Z||66.67|", "B||200.00|", "NONE|||"));
  EXPECT_THAT(linesOf(19, [](RcVc &spec) { spec.SelText1 = "Q"; }), ElementsAre());

  runFailed = false;
  PutFormulas<KeyFigures2Block>({{"BAD", "", "1 +"}, {"A", "", "7"}});
  EXPECT_THAT(linesOf(38), ElementsAre("BAD||1 +|", "A||7.00|"));
  EXPECT_TRUE(runFailed);
  EXPECT_EQ(TitleOf(currentRun), "Key figures 2");
}

} // namespace
