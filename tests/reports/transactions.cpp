// Whole transactions: in the journal, in the list of changes, and as vouchers.
#include "reports/reports.h"

#include "ledger/books/references.h"
#include "ledger/records/periods.h"
#include "registers/SimulationVc.h"
#include "windows/needs.h"

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

// Holds four transactions whose order by number differs from their order by date: 2005.1 is dated
// 20 March, 2005.2 and 2005.3 are dated 5 and 6 March, and 2005.4 is dated 1 April. The tests
// below depend on these numbers, dates and amounts.
class Transactions : public BooksReport {
protected:
  Transactions() {
    AddListings(VoucherListings());
    AddActions(VoucherActions());
    TransactionVc::Row dollars = OnAccount("1910", 125);
    // 10 dollars at 1250 for a hundred make the debit of 125. The amounts are set separately, so
    // they must be changed together.
    dollars.CurncyCode = "USD", dollars.ExchRate = 1250, dollars.CurDebit = 10, dollars.RowText = "From abroad";
    TransactionVc::Row referredBy{};
    // Fills the row as a reference instead of an account row. The 2 and the fiscal year come out
    // as 2005.2 in the reports.
    RowAs<TransactionVc::ReferredByRow>(referredBy) = {3, 0, 2, D(2005, 3, 22), FiscalYearHandle(D(2005, 3, 1))};
    auto first = NewTransaction(D(2005, 3, 20), {dollars, StruckOut(WithVAT(OnAccount("3010", -99))),
                                                 Changed(D(2005, 3, 21), D(2005, 3, 19)),
                                                 WithVAT(OnAccount("3010", -125)), referredBy});
    // The year and the number together read as 2005.1. They are set by hand here, while the
    // transactions posted below come out as 2005.2 to 2005.4 in the order of the calls.
    first->SourceType = FiscalYearHandle(D(2005, 3, 1));
    first->Number = 1;
    first->RegDate = D(2005, 3, 19);
    first->TransText = "Sale";
    InsertRecordUnchecked(first);
    post(D(2005, 3, 5), {WithVAT(OnAccount("4010", 80)), OnAccount("2440", -80)}, "Purchase");
    post(D(2005, 3, 6), {OnAccount("2440", 80), OnAccount("1910", -80)}, "Payment");
    post(D(2005, 4, 1), {OnAccount("2440", 1), OnAccount("1910", -1)}, "April");
  }

  std::vector<std::string> pagesOfJob(int job) {
    std::vector<std::string> pages;
    for (const auto &page : company.screen.printers.jobs.at(job)->pages) pages.push_back(page->reading());
    return pages;
  }
};

TEST_F(Transactions, StandInTheJournalWithAllRowsAndTheSumsOfThoseThatCount) {
  // SelText2 picks whole transactions with a row of VAT code 1: the payment 2005.3 has none and is
  // left out, but the row on 2440 in 2005.2 is listed. The struck-out 99.00 is printed and not
  // counted, so the total is 125 + 80 = 205, with 500 brought forward it is 705, and 4 rows count
  // instead of 5.
  const Lines lines = linesOf(15, [](RcVc &spec) { spec.SelText2 = "1", spec.SeqStart = 7, spec.RcAmount1 = 500; });
  EXPECT_EQ(without(2, lines), (Lines{"7|",
                                      "2005.1|050319|050320||Sale||",
                                      "1910||From abroad|125.00|||",
                                      "|USD|1250|10.00||",
                                      "3010||Sales||99.00|1|",
                                      "Changed|050321|by EVA|was|050319|",
                                      "3010||Sales||125.00|1|",
                                      "Referred to by|2005.2|dated|050322|",
                                      "|||125.00|125.00|",
                                      "8|",
                                      "2005.2|050305|050305||Purchase||",
                                      "4010||Purchases|80.00||1|",
                                      "2440||Payables||80.00||",
                                      "|||80.00|80.00|",
                                      "Total|||205.00|205.00|",
                                      "Brought forward|||500.00|500.00|",
                                      "Accumulated|||705.00|705.00|",
                                      "Number of rows|4|",
                                      "VAT code||Debit|Credit|",
                                      "1||80.00|125.00|",
                                      "||80.00|125.00|"}));
}

// By date, 2005.1 comes last of the three. A range includes both ends, may lack its end, and may
// begin in an earlier year. No case lists 2005.4, which is dated in April.
TEST_F(Transactions, AreChosenByNumberAndPeriodInEitherOrder) {
  const struct {
    const char *numbers;
    std::int16_t byDate;
    std::string listed;
  } cases[] = {{"", 0, "123"},     {"", 1, "231"},       {"2005.1:2005.2", 1, "21"},
               {"2005.2", 0, "2"}, {"2005.2:", 0, "23"}, {"2004.9:2005.2", 1, "21"}};
  for (const auto &each : cases) {
    std::string listed;
    const Ask ask = [&](RcVc &spec) { spec.SelText1 = each.numbers, spec.Opt11 = each.byDate; };
    // Takes the character after "2005.", which is the whole number only while numbers have one
    // digit.
    for (const std::string &line : starting({"2005."}, linesOf(15, ask))) listed += line[5];
    EXPECT_EQ(listed, each.listed) << each.numbers;
  }
}

TEST_F(Transactions, TellWhatHappenedToThemSinceADay) {
  // The day itself counts: 2005.3, registered on 6 March, is listed, and 2005.2, registered the
  // day before, is not.
  EXPECT_THAT(starting({"2005."}, linesOf(24, [](RcVc &spec) { spec.SelDate3 = D(2005, 3, 6); })),
              ElementsAre("2005.3|050306|Registered||050306|", "2005.1|050320|Registered||050319|",
                          "2005.1|050320|Changed||050321|", "2005.1|050320|Referred to by |2005.2|050322|"));
}

TEST_F(Transactions, HaveAVoucherEachWithThirtyRowsOnAPage) {
  auto big = NewTransaction(D(2005, 3, 31), {});
  for (int i = 0; i < 30; i++) AddRow(*big, OnAccount("4010", 1));
  // This is row 31, so it alone moves to the second page. It also balances the 30 debits of 1.
  AddRow(*big, OnAccount("2440", -30));
  ASSERT_EQ(InsertRecord(big), 0);
  // 2005.4 lies in this range too, but gets no page because of its date in April.
  linesOf(25, [](RcVc &spec) { spec.Media = Medium::printer, spec.SelText1 = "2005.3:2005.5"; });
  EXPECT_THAT(pagesOfJob(0),
              ElementsAre(AllOf(HasSubstr("2005.3"), HasSubstr("Payment"), HasSubstr("Cash")),
                          AllOf(HasSubstr("2005.5"), HasSubstr("Purchases"), Not(HasSubstr("Payables"))),
                          AllOf(HasSubstr("2005.5"), Not(HasSubstr("Purchases")), HasSubstr("Payables"))));

  // Rows in a foreign currency take two lines each.
  for (TransactionVc::Row &row : big.rows()) row.CurncyCode = "USD";
  // Gives up the number 2005.5, so that the same record is stored once more, as 2005.6.
  big->Number = -1;
  ASSERT_EQ(InsertRecord(big), 0);
  // 31 rows of two lines make 62 lines, which fill two pages of 30 and begin a third.
  linesOf(25, [](RcVc &spec) { spec.Media = Medium::printer, spec.SelText1 = "2005.6"; });
  EXPECT_THAT(pagesOfJob(1), testing::AllOf(testing::SizeIs(3), testing::Each(HasSubstr("2005.6"))));
}

TEST_F(Transactions, ArePrintedFromListsAndAsTheyStandInWindows) {
  const Recid chosen[] = {FindTransaction("2005.1")};
  RunActionOnList(RecordActions::listTransaction, TransactionVc::number, chosen);
  EXPECT_THAT(pagesOfJob(0), ElementsAre(AllOf(HasSubstr("From abroad"), HasSubstr("USD"), HasSubstr("by EVA"))));

  // This record is never stored; the page is made from its buffer.
  Record<SimulationVc> typed;
  *typed = {.SerNr = 12, .Comment = "Perhaps", .DebitSum = 4000, .CreditSum = -3000};
  AddRow(*typed, {.Account = "1910", .Debit = 4000, .Credit = Blank});
  PrintDocument(122, SimulationVc::number, typed.buffer());
  // The row holds only the account number, so the name Cash is looked up. No row has a credit, so
  // 3 000.00 comes from CreditSum, and the space before it rules out a minus sign.
  EXPECT_THAT(pagesOfJob(1), ElementsAre(AllOf(HasSubstr("Perhaps"), HasSubstr("Cash"), HasSubstr(" 3 000.00"))));
}

} // namespace
