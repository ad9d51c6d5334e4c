// The reports on the balances of accounts: before a period, in it and after it.
#include "reports/reports.h"

#include "blocks/CompanyBlock.h"
#include "classes/reports.h"
#include "definitions/script/script.h"
#include "messages/Common.h"
#include "messages/Reports.h"
#include "output/needs.h"
#include "registers/CustAccVc.h"
#include "registers/IntRateVc.h"
#include "windows/jobs/specifications.h"

namespace {

class Balances : public BooksReport {
protected:
  Balances() {
    addObject("NORTH");
    post(D(2004, 11, 1), {OnAccount("1910", 1050), OnAccount("2440", -1000), OnAccount("3010", -50)});
    post(D(2005, 2, 10), {OnAccount("1510", 125), WithVAT(OnAccount("3010", -100, "NORTH")), OnAccount("2610", -25)});
    post(D(2005, 3, 5), {OnAccount("1910", 125), OnAccount("1510", -125)});
    post(D(2005, 3, 31), {OnAccount("4010", 80), OnAccount("2440", -80)});
    post(D(2005, 4, 1), {OnAccount("2440", 80), OnAccount("1910", -80)});
  }
};

// The total is the result of last year, because income and cost accounts start from 0 in each fiscal year.
TEST_F(Balances, OfATrialBalanceAreOpeningChangeAndClosing) {
  EXPECT_THAT(linesOf(20), ElementsAre("Account|Name|Opening|Change|Closing|",    //
                                       "1510|Receivables|125.00|-125.00|0.00|",   //
                                       "1910|Cash|1050.00|125.00|1175.00|",       //
                                       "Subtotal||1175.00|0.00|1175.00|",         //
                                       "2440|Payables|-1000.00|-80.00|-1080.00|", //
                                       "2610|VAT on sales|-25.00|0.00|-25.00|",   //
                                       "Subtotal||-1025.00|-80.00|-1105.00|",     //
                                       "3010|Sales|-100.00|0.00|-100.00|",        //
                                       "Subtotal||-100.00|0.00|-100.00|",         //
                                       "4010|Purchases|0.00|80.00|80.00|",        //
                                       "Subtotal||0.00|80.00|80.00|",             //
                                       "Total||50.00|0.00|50.00|"));
}

TEST_F(Balances, HaveSubtotalsWithTheSignsOfTheirLines) {
  CompanyBlock settings = {.LedgerSign1 = 1, .LedgerSign3 = 1};
  StoreSettings(settings);
  EXPECT_THAT(starting({"Subtotal"}, linesOf(20)),
              ElementsAre("Subtotal||1175.00|0.00|1175.00|", "Subtotal||1025.00|80.00|1105.00|",
                          "Subtotal||100.00|0.00|100.00|", "Subtotal||0.00|80.00|80.00|"));
}

TEST_F(Balances, HaveNoSubtotalAloneOnAPage) {
  for (int inches = 2; inches <= 6; inches++) {
    company.screen.printers.printable.y = inches * 72;
    for (const auto &page : pagesOf(company, 20, [](RcVc &) {}))
      EXPECT_EQ(page->reading().find("Closing\nSubtotal"), std::string::npos) << inches;
  }
}

TEST_F(Balances, AreOfWhatWasAskedFor) {
  const struct {
    const char *what;
    std::function<void(RcVc &)> ask;
    std::vector<std::string> lines;
  } cases[] = {
      {"a list of accounts", [](RcVc &spec) { spec.SelText5 = "1510,2610,4010"; }, {"1510|", "2610|", "4010|"}},
      {"an open range", [](RcVc &spec) { spec.SelText5 = "3000:"; }, {"3010|", "4010|"}},
      {"accounts with amounts", [](RcVc &spec) { spec.SelText4 = "NORTH", spec.Opt31 = 1; }, {"3010|"}},
      {"a VAT code", [](RcVc &spec) { spec.SelText1 = "1", spec.Opt31 = 1; }, {"3010|"}},
  };
  for (const auto &[what, ask, lines] : cases) {
    std::vector<std::string> accounts;
    for (const std::string &line : linesOf(20, ask))
      if (std::isdigit(line[0])) accounts.push_back(line.substr(0, 5));
    EXPECT_EQ(accounts, lines) << what;
  }
}

// Jobs post salaries without a VAT code, even if the account has a code for "no VAT". So accounts without VAT count
// with all their amounts.
TEST_F(Balances, ByVatCodeAreWholeWhereNoneHasVat) {
  VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25}, {.VATCode = "0", .NetPrc = 0}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  for (const auto &[number, code] : {std::pair("3010", "1"), {"4010", "0"}}) {
    auto account = Find<AccountVc>(number);
    account->VATCode = code;
    StoreRecord(account);
  }
  post(D(2005, 3, 9), {OnAccount("1910", 30), OnAccount("3010", -30)});
  const auto results = [](std::string_view code) {
    return starting({"3010", "4010"}, linesOf(20, [&](RcVc &spec) { spec.Opt6 = 1, spec.SelText1 = code; }));
  };
  EXPECT_THAT(results(""), ElementsAre("3010|Sales|-100.00|0.00|-100.00|", "4010|Purchases|0.00|80.00|80.00|"));
  EXPECT_THAT(results("0"), ElementsAre("3010|Sales|0.00|0.00|0.00|", "4010|Purchases|0.00|0.00|0.00|"))
      << "the code that was typed counts";
}

TEST_F(Balances, HaveTheirDebitsAndCreditsInThePeriodAndSinceAnEarlierDay) {
  Books::addAccount("1911", "Till");
  Books::addAccount("1920", "Never used");
  post(D(2005, 3, 9), {OnAccount("1910", 10), OnAccount("1911", -10)});
  const Lines lines = linesOf(61, [](RcVc &spec) {
    spec.SelText5 = ":2440";
    spec.SelDate2 = D(2005, 1, 1);
    spec.Opt9 = 1;
  });
  EXPECT_THAT(without(2, lines), ElementsAre("1510|Receivables|0.00||0.00|125.00|125.00|125.00|0.00||",
                                             "1910|Cash|1050.00||135.00|0.00|135.00|0.00|1185.00||",
                                             "1911|Till|0.00||0.00|10.00|0.00|10.00||10.00|",
                                             "Subtotal '191'||1050.00|0.00|135.00|10.00|135.00|10.00|1185.00|10.00|",
                                             "Subtotal '1'||1050.00|0.00|135.00|135.00|260.00|135.00|1185.00|10.00|",
                                             "2440|Payables||1000.00|0.00|80.00|0.00|80.00||1080.00|",
                                             "Subtotal '2'||0.00|1000.00|0.00|80.00|0.00|80.00|0.00|1080.00|",
                                             "Total||1050.00|1000.00|135.00|215.00|260.00|215.00|1185.00|1090.00|"));
}

// The sales of last November are not in the opening balance, because income starts from 0 in each fiscal year. Cash and
// payables keep their balances.
TEST_F(Balances, OfIncomeAndCostsBeginWithTheYear) {
  const Lines lines = linesOf(61, [](RcVc &spec) { spec.SelDate2 = D(2005, 2, 1); });
  EXPECT_THAT(starting({"3010", "4010"}, lines), ElementsAre("3010|Sales|0.00||0.00|0.00|0.00|100.00||100.00|",
                                                             "4010|Purchases|0.00||80.00|0.00|80.00|0.00|80.00||"));
}

// Old companies may have fiscal years that overlap, because this was not checked then. For a day in two years, the
// first one counts.
TEST_F(Balances, KnowOneFiscalYearForADay) {
  ForgetRules();
  FiscalYearsBlock years[] = {{.YearCode = "A", .StartDate = D(2005, 1, 1), .EndDate = D(2005, 12, 31)},
                              {.YearCode = "B", .StartDate = D(2005, 3, 1), .EndDate = D(2006, 2, 28)}};
  StoreBlock(FiscalYearsBlock::number, years, sizeof years);
  company.screen.machine.setClock(2005, 3, 15);
  RcVc spec;
  InitReportSpec(spec, RepAccBalanceClass);
  EXPECT_EQ(spec.sStartDate, D(2005, 1, 1));
  spec.sStartDate = D(2005, 3, 10);
  EXPECT_EQ(YearToDateStart(spec), D(2005, 1, 1));
}

TEST_F(Balances, OfObjectsGiveTheirResultsAlsoInAYearThatIsOver) {
  addObject("IDLE");
  post(D(2005, 3, 9), {OnAccount("4010", 30, "NORTH"), OnAccount("1910", -30, "NORTH")});
  post(D(2004, 2, 1), {OnAccount("1910", 7), OnAccount("3010", -7, "NORTH")});
  EXPECT_THAT(
      starting({"IDLE", "NORTH", "Total"}, linesOf(83, [](RcVc &spec) { spec.Opt6 = 1; })),
      ElementsAre("NORTH||0.00|30.00|-30.00|100.00|30.00|70.00|", "Total||0.00|30.00|-30.00|100.00|30.00|70.00|"));
  const Ask lastMarch = [](RcVc &spec) { spec.sStartDate.year = spec.sEndDate.year = 2004; };
  EXPECT_THAT(starting({"NORTH"}, linesOf(83, lastMarch)), ElementsAre("NORTH||0.00|0.00|0.00|7.00|0.00|7.00|"));
}

// 3.65 percent a year is a ten-thousandth a day.
TEST_F(Balances, BearInterestByTheDayAtTheRateInForce) {
  Record<CustAccVc> account;
  *account = {.Code = "LOAN", .IntCode = "A", .AccNumber = "2440"};
  StoreRecord(account);
  for (const auto &[day, rate] : {std::pair(3, "3.65"), {21, "7.3"}}) {
    Record<IntRateVc> terms;
    *terms = {.Code = "A", .StartDate = D(2005, 3, day)};
    AddRow(*terms, {m4val(rate)});
    StoreRecord(terms);
  }
  for (int i = 0; i < 2; i++) post(D(2005, 3, 11), {OnAccount("1910", 500), OnAccount("2440", -500)});
  EXPECT_THAT(starting({"05", "Total"}, linesOf(82, [](RcVc &spec) { spec.RepVariant = 1; })),
              ElementsAre("050303|050310|8|-1000.00|3.65|-0.80|", "050311|050320|10|-2000.00|3.65|-2.00|",
                          "050321|050330|10|-2000.00|7.3|-4.00|", "050331|050331|1|-2080.00|7.3|-0.42|",
                          "Total|||||-7.22|"));
  EXPECT_THAT(starting({"LOAN"}, linesOf(82)), ElementsAre("LOAN||A|-2080.00|-7.22|"));
}

TEST_F(Balances, CanBeAskedForInFormulas) {
  currentRun = {.sStartDate = D(2005, 2, 1), .sEndDate = D(2005, 3, 30)};
  const struct {
    const char *formula, *value, *objects = "";
  } cases[] = {
      {R"(Balance("1910"))", "1175.00"},
      {R"(Balance("1000:2999-2440"))", "1150.00"},
      {R"(Balance("1000:2999,-2440"))", "1150.00"},
      {R"(Balance("1000 : 2999 - 2440"))", "1150.00"},
      {R"(KeyFigure("SALES"))", "0.00"},
      {R"(Change("1910,3010") + Change("9999"))", "25.00"},
      {R"(DebitBalance("1510:1910"))", "1300.00"},
      {R"(CreditBalance("3010"))", "-150.00"},
      {R"(DebitChange("1910"))", "125.00"},
      {R"(CreditChange("3010"))", "-100.00"},
      {R"(ObjectsChange("1000:4999", "NORTH"))", "-100.00"},
      {R"(ObjectsChange("1000:4999", "north"))", "-100.00"},
      {R"(CodeBalance("1000:4999", "1"))", "-100.00"},
      {R"(CodeChange("1000:4999", "1"))", "-100.00", "NORTH"},
      {R"(CodeChange("1000:4999", "1"))", "0.00", "SOUTH"},
  };
  for (const auto &[formula, value, objects] : cases) {
    currentRun.SelText4 = objects;
    EXPECT_EQ(EvalExprStr(formula).view(), value) << formula << objects;
  }
}

TEST_F(Balances, AreNotPrintedForAPeriodThatDoesNotSuitTheReport) {
  const struct {
    int report;
    Ask ask;
    int message;
  } cases[] = {
      {6, [](RcVc &spec) { spec.sStartDate = D(2005, 4, 1); }, msg::StartAfterEnd},
      {20, [](RcVc &spec) { spec.SelText1 = "1", spec.sEndDate.day = 30; }, msg::WholeMonthsOnly},
      {20, [](RcVc &spec) { spec.SelText1 = "1", spec.SelText4 = "NORTH"; }, msg::ObjectsWithVATCode},
      {20, [](RcVc &spec) { spec.Opt6 = 1, spec.SelText4 = "NORTH"; }, msg::ObjectsWithVATCode},
      {25, {}, msg::ReportForPrinterOnly},
  };
  const Lines before = linesOf(24);
  for (const auto &[report, ask, message] : cases) {
    EXPECT_EQ(linesOf(report, ask), before) << "nothing new is written";
    EXPECT_EQ(shownMessages.back().number, message);
  }
}

} // namespace
