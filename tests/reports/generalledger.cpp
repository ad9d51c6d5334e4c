// The general ledger of March.
#include "reports/reports.h"

#include "blocks/CompanyBlock.h"
#include "registers/AccAmountVc.h"
#include "registers/SimulationVc.h"

namespace {

// Checks the printed lines of report 6, the ledger, against a small set of books that the
// constructor posts. A test passes a function that fills in the selection, either to linesOf for
// the whole report or to ofSales for account 3010 alone, and compares the lines that come back.
// Debits are posted as positive amounts and credits as negative ones. The expected balances are
// running sums over these posts, so changing one post shifts numbers in several tests.
class GeneralLedger : public BooksReport {
protected:
  GeneralLedger() {
    // The types DEP and PROJ are what the selections by object type look for. In March, 3010 has a
    // row with both types, one with a department only and one with neither.
    addObject("NORTH", "DEP");
    addObject("SOUTH", "DEP");
    addObject("P1", "PROJ");
    // The rows of a post add up to 0, here 1050 - 1000 - 50. The 50 of sales belong to 2004 and
    // stay out of the opening balance of March, which is -100 - 40 = -140 for 3010. Account 1910
    // opens with 1050 + 140 = 1190.
    post(D(2004, 11, 1), {OnAccount("1910", 1050), OnAccount("2440", -1000), OnAccount("3010", -50)});
    post(D(2005, 2, 10), {OnAccount("1910", 140), OnAccount("3010", -100, "NORTH"), OnAccount("3010", -40)});
    // The return of 20 March is posted before the sale of 5 March and so has the lower number,
    // 2005.2 against 2005.3. Without this order no test could tell sorting by date from sorting by
    // number.
    post(D(2005, 3, 20), {WithVAT(OnAccount("3010", 30, "SOUTH")), OnAccount("1910", -30)}, "Return");
    post(D(2005, 3, 5), {OnAccount("1910", 260), WithVAT(OnAccount("3010", -200, "NORTH,P1")), OnAccount("3010", -60)},
         "Fair");
    post(D(2005, 4, 1), {OnAccount("2440", 80), OnAccount("1910", -80)});
  }

  // Keeps the lines of rows and balances and drops heads and totals. Balance lines have one more
  // bar in front when the rows have a column for objects, hence both spellings. The account is set
  // before ask runs, so ask has the last word on the selection.
  static Lines ofSales(const Ask &ask) {
    return starting({"2005.", "SIM", "AMOUNT", "||Opening", "||Closing", "|||Opening", "|||Closing"},
                    linesOf(6, [&](RcVc &spec) {
                      spec.SelText5 = "3010";
                      ask(spec);
                    }));
  }
};

// Sales start from 0 in each fiscal year, cash keeps its balance. Payables have no rows in March, so only their balance
// is shown.
TEST_F(GeneralLedger, HasTheRowsOfEachAccountByDateWithTheBalanceAfterThem) {
  const std::string head = "Trans. no.|Date|Text|Debit|Credit|Balance|";
  // Cash goes 1190 + 260 = 1450, then 1450 - 30 = 1420. Sales go -140 - 200 = -340, -340 - 60 =
  // -400 and -400 + 30 = -370. Their change, 30 - 260, is printed as 230 in the credit column. The
  // VAT table counts only rows with a code, so the 60 without one is not in its 200.
  EXPECT_THAT(linesOf(6, [](RcVc &spec) { spec.Opt31 = spec.Opt5 = spec.Opt6 = 1; }),
              testing::ElementsAreArray(Lines{"Account 1910  Cash|",
                                              head,
                                              "2005.3|050305|Fair|260.00||1450.00||",
                                              "2005.2|050320|Return||30.00|1420.00||",
                                              "||Total|260.00|30.00|",
                                              "||Opening balance|||1190.00|",
                                              "||Change|230.00||",
                                              "||Closing balance|||1420.00|",
                                              "Account 2440  Payables|",
                                              "||Opening balance|||-1000.00|",
                                              "Account 3010  Sales|",
                                              head,
                                              "2005.3|050305|Fair||200.00|-340.00|1|",
                                              "2005.3|050305|Fair||60.00|-400.00||",
                                              "2005.2|050320|Return|30.00||-370.00|1|",
                                              "||Total|30.00|260.00|",
                                              "||Opening balance|||-140.00|",
                                              "||Change||230.00|",
                                              "||Closing balance|||-370.00|",
                                              "||Total|290.00|290.00|",
                                              "Transaction numbers in the period|",
                                              "2005.2:2005.3|",
                                              "VAT code||Debit|Credit|",
                                              "1||30.00|200.00|",
                                              "||30.00|200.00|"}));
}

TEST_F(GeneralLedger, InShortHasTheSignsThatTheCompanyChoseAlsoWhereNothingMoved) {
  // These two signs turn the -1000 of payables and the -370 of sales into positive figures, while
  // cash stays as it is. Payables have only a balance carried forward, which shows that the sign
  // does not depend on rows in the period.
  CompanyBlock settings = {.LedgerSign1 = 1, .LedgerSign3 = 1};
  StoreSettings(settings);
  EXPECT_THAT(linesOf(6, [](RcVc &spec) { spec.Opt31 = spec.RepVariant = 1; }),
              ElementsAre("Account|Name|Debit|Credit|Balance|", "1910|Cash|260.00|30.00|1420.00|",
                          "2440|Payables|0.00|0.00|1000.00|", "3010|Sales|30.00|260.00|370.00|",
                          "|Total|290.00|290.00|"));
}

TEST_F(GeneralLedger, HasTheRowsThatWereAskedFor) {
  // By object, the balance goes on from the stored one: NORTH has -100 from February and reaches
  // -300, and DEP adds the 30 of SOUTH for -270. By text or VAT code it starts from 0. TURN finds
  // "Return", so part of a text is enough and case does not matter. The VAT case ends on 19 March
  // to leave out the return of the 20th.
  const struct {
    const char *what;
    Ask ask;
    Lines lines;
  } cases[] = {
      {"an object",
       [](RcVc &spec) { spec.SelText4 = "NORTH", spec.Opt7 = 1; },
       {"2005.3|050305|NORTH,P1|Fair||200.00|-300.00|1|", "|||Opening balance|||-100.00|",
        "|||Closing balance|||-300.00|"}},
      {"an object type",
       [](RcVc &spec) { spec.SelText6 = "DEP"; },
       {"2005.3|050305|NORTH|Fair||200.00|-300.00|1|", "2005.2|050320|SOUTH|Return|30.00||-270.00|1|",
        "|||Opening balance|||-100.00|", "|||Closing balance|||-270.00|"}},
      {"an object type, and the rows without it",
       [](RcVc &spec) { spec.SelText6 = "PROJ", spec.Opt3 = 1; },
       {"2005.3|050305|P1|Fair||200.00|-340.00|1|", "2005.3|050305||Fair||60.00|-400.00||",
        "2005.2|050320||Return|30.00||-370.00|1|", "|||Opening balance|||-140.00|", "|||Closing balance|||-370.00|"}},
      {"a text",
       [](RcVc &spec) { spec.SelText7 = "TURN"; },
       {"2005.2|050320|Return|30.00||30.00|1|"}}, // no balances, as they are not stored by text
      {"a VAT code, with counter accounts",
       [](RcVc &spec) { spec.SelText1 = "1", spec.Opt4 = 1, spec.sEndDate = D(2005, 3, 19); },
       {"2005.3|050305|1910|Fair||200.00|-200.00|1|"}},
  };
  for (const auto &[what, ask, lines] : cases) EXPECT_EQ(ofSales(ask), lines) << what;
  // The short layout follows the text too: cash shows the change of -30 and not its real balance
  // of 1420.
  EXPECT_THAT(linesOf(6, [](RcVc &spec) { spec.SelText7 = "TURN", spec.RepVariant = 1; }),
              ElementsAre("Account|Name|Debit|Credit|Balance|", "1910|Cash|0.00|30.00|-30.00|",
                          "3010|Sales|30.00|0.00|30.00|", "|Total|30.00|30.00|"));
}

TEST_F(GeneralLedger, ShowsCorrectedRowsAndEarlierDatesWithoutCountingThem) {
  // The row of 9 is struck out, so 7 and -7 alone balance the transaction. With corrected rows
  // shown, it is printed on 25 March and again on 29 March, both times without a balance.
  auto moved = NewTransaction(D(2005, 3, 29), {OnAccount("1910", 7), StruckOut(WithVAT(OnAccount("3010", -9))),
                                               Changed(D(2005, 4, 2), D(2005, 3, 25)), OnAccount("3010", -7)});
  ASSERT_EQ(InsertRecord(moved), 0);
  // Starting on 21 March puts the constructor's March rows into the opening balance of -370. Only
  // the 7 moves it, to -377, whether or not corrected rows are shown.
  const auto lateInMarch = [](bool corrected) {
    return ofSales([&](RcVc &spec) { spec.Opt2 = corrected, spec.sStartDate = D(2005, 3, 21); });
  };
  EXPECT_THAT(lateInMarch(false), ElementsAre("2005.5|050329|||7.00|-377.00||", "||Opening balance|||-370.00|",
                                              "||Closing balance|||-377.00|"));
  EXPECT_THAT(lateInMarch(true),
              ElementsAre("2005.5|050325|||9.00||1|", "2005.5|050329|||9.00||1|", "2005.5|050329|||7.00|-377.00||",
                          "||Opening balance|||-370.00|", "||Closing balance|||-377.00|"));
}

// An account amount with an object is no part of the account's total.
TEST_F(GeneralLedger, EndsAsTheTrialBalanceDoesWithSimulationsAndAccountAmounts) {
  Record<SimulationVc> simulation;
  *simulation = {.SerNr = 1, .Comment = "Perhaps", .TransDate = D(2005, 3, 30)};
  AddRow(*simulation, {.Account = "3010", .Debit = Blank, .Credit = 5});
  AddRow(*simulation, {.Account = "1910", .Debit = 5, .Credit = Blank});
  ASSERT_EQ(InsertRecord(simulation), 0);
  // The amount without an object is inserted first and is the one expected as AMOUNT:1. If the one
  // for NORTH counted as well, the account would close at -2375 instead of -370 - 5 - 1000 =
  // -1375.
  for (const char *objects : {"", "NORTH"}) {
    Record<AccAmountVc> amounts;
    *amounts = {.SerNr = -1, .TransDate = D(2005, 3, 31), .Objects = objects};
    AddRow(*amounts, {.Account = "3010", .Debit = Blank, .Credit = 1000});
    ASSERT_EQ(InsertRecord(amounts), 0);
  }
  const Ask withSimulations = [](RcVc &spec) { spec.Opt82 = 1; };
  EXPECT_THAT(starting({"SIM", "AMOUNT", "||Closing"}, ofSales(withSimulations)),
              ElementsAre("SIM:1|050330|Perhaps||5.00|-375.00||", "AMOUNT:1|050331|||1000.00|-1375.00||",
                          "||Closing balance|||-1375.00|"));
  // The trial balance has the same movements in one sum: -230 - 5 - 1000 = -1235.
  EXPECT_THAT(starting({"3010"}, linesOf(20, withSimulations)), ElementsAre("3010|Sales|-140.00|-1235.00|-1375.00|"));
  // Without Opt82 only the simulated 5 is left out. The account amount still counts, so the
  // balance is -370 - 1000.
  EXPECT_EQ(ofSales([](RcVc &) {}).back(), "||Closing balance|||-1370.00|");
}

} // namespace
