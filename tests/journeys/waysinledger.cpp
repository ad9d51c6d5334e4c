// Ledger transactions, simulations, budgets and interest rates have to be the same whether they are typed, sent as text
// commands, or read from a text file (waysin.h).
#include "classes/ledger.h"
#include "database/records/records.h"
#include "exchange/commands/commands.h"
#include "ledger/books/references.h"
#include "ledger/money/amounts.h"
#include "ledger/records/periods.h"
#include "messages/Editing.h"
#include "registers/AccAmountVc.h"
#include "registers/AccountVc.h"
#include "registers/BFVc.h"
#include "registers/BankTransVc.h"
#include "registers/BudgetVc.h"
#include "registers/CustAccVc.h"
#include "registers/IntCodeVc.h"
#include "registers/IntRateVc.h"
#include "registers/RevBudgetVc.h"
#include "registers/SimulationVc.h"
#include "registers/TransactionVc.h"
#include "waysin.h"

#include <gmock/gmock.h>

// Both documents balance, 1000 against 1000 and 100 against 100, but they fill different columns.
// The first has its amounts in Debit and Credit, the second in CurDebit and CurCredit, so the
// three ways also have to agree on the amounts that the values leave out.
TEST_P(WaysIn, OfLedgerTransactions) {
  using T = TransactionVc;
  using Row = T::Row;
  // None of the first document's values names a currency. The dollars can come in only through
  // this account, which is why it has to be added to the demo company.
  Record<AccountVc> dollars(
      AccountVc{.AccNumber = "1932", .Comment = "Dollars", .CurncyCode = "USD", .DebitFlag = 1, .CreditFlag = 1});
  // The account has to be stored before comeInAlike runs, because row 0 of the first document
  // names 1932.
  StoreRecord(dollars);
  // A Value without a row number keeps row at -1 and means a field of the document itself. Both
  // documents share this change, which leaves their rows and amounts as they were.
  const Value text{&T::TransText, "Corrected"};
  // The first document is dated in May, while the clock stands at 30 June 2026, so a date that is
  // given has to win over today's date in all three ways. The second writes its currency as "eur",
  // in small letters, on both rows.
  comeInAlike(TransactionClass, {{.name = "on an account in dollars",
                                  .values = {{&T::TransDate, "2026-05-20"},
                                             {&T::TransText, "Fair"},
                                             {0, &Row::Account, "1932"},
                                             {0, &Row::Debit, "1000"},
                                             {0, &Row::Credit, "0"}, // many programs write a 0 on the other side
                                             {1, &Row::Account, "3001"},
                                             {1, &Row::Objects, "shop"},
                                             {1, &Row::Credit, "1000"}},
                                  .change = text},
                                 {.name = "with a currency of its own, and another VAT code",
                                  .values = {{&T::TransDate, "2026-06-03"},
                                             {0, &Row::Account, "1930"},
                                             {0, &Row::CurncyCode, "eur"},
                                             {0, &Row::CurDebit, "100"},
                                             {1, &Row::Account, "3001"},
                                             {1, &Row::VATCode, "2"},
                                             {1, &Row::CurncyCode, "eur"},
                                             {1, &Row::CurCredit, "100"}},
                                  .change = text}});
}

// Both registers take rows with an account, a debit and a credit, so the two calls look alike.
// They differ in the change: the simulation is changed in a row, the opening balances in a field
// of the document.
TEST_P(WaysIn, OfSimulationsAndAccountAmounts) {
  using Simulation = SimulationVc;
  using Amounts = AccAmountVc;
  // The change moves the debit of 100 from the object "shop" to "whole". The amounts stay, so the
  // simulation balances before and after it.
  comeInAlike(SimulationClass, {{.name = "simulation",
                                 .values = {{&Simulation::TransDate, "2026-05-20"},
                                            {0, &Simulation::Row::Account, "5010"},
                                            {0, &Simulation::Row::Objects, "shop"},
                                            {0, &Simulation::Row::Debit, "100"},
                                            {1, &Simulation::Row::Account, "1930"},
                                            {1, &Simulation::Row::Credit, "100"}},
                                 .change = {0, &Simulation::Row::Objects, "whole"}}});
  // The date is the last day of 2025, outside the year of the clock. Comment is not among the
  // values, so the change fills a field that the document came in without.
  comeInAlike(AccAmountClass, {{.name = "opening balances",
                                .values = {{&Amounts::TransDate, "2025-12-31"},
                                           {0, &Amounts::Row::Account, "1930"},
                                           {0, &Amounts::Row::Debit, "100"},
                                           {1, &Amounts::Row::Account, "2081"},
                                           {1, &Amounts::Row::Credit, "100"}},
                                .change = {&Amounts::Comment, "Opening"}}});
}

// Three registers are tried one after the other. The values name no record that the test has made
// itself, so the demo company is enough and nothing is stored beforehand.
TEST_P(WaysIn, OfBudgets) {
  using Budget = BudgetVc;
  using Revised = RevBudgetVc;
  // The rows of the first budget add up to 190, and to 210 after the change, while YearSum says
  // 1200. The three ways have to treat such a difference alike. The second budget has a row with
  // nothing but a date, and the change moves that date from 2027 back to 2026.
  comeInAlike(BudgetClass, {{.name = "of this year",
                             .values = {{&Budget::Account, "5010"},
                                        {&Budget::Objects, "shop"},
                                        {&Budget::YearSum, "1200"},
                                        {0, &Budget::Row::Sum, "100"},
                                        {1, &Budget::Row::Sum, "90"}},
                             .change = {1, &Budget::Row::Sum, "110"}},
                            {.name = "of the next one",
                             .values = {{&Budget::Account, "5020"}, {0, &Budget::Row::StartDate, "2027-01-01"}},
                             .change = {0, &Budget::Row::StartDate, "2026-01-01"}}});
  // Here the date belongs to the document and not to a row. The change moves it by one year, while
  // the 10 in Percent and the 100 in the row stay as they were read.
  comeInAlike(RevBudgetClass, {{.name = "revised",
                                .values = {{&Revised::Account, "5010"},
                                           {&Revised::StartDate, "2025-01-01"},
                                           {&Revised::Percent, "10"},
                                           {0, &Revised::Row::Sum, "100"}},
                                .change = {&Revised::StartDate, "2026-01-01"}}});
  // The weights go from 1 and 2 to 1 and 3, so their total rises from 3 to 4. A change in the
  // second row thus also alters the share of the first.
  comeInAlike(BudgetDistClass,
              {{.name = "distribution",
                .values = {{&BFVc::Code, "half"}, {0, &BFVc::Row::Weight, "1"}, {1, &BFVc::Row::Weight, "2"}},
                .change = {1, &BFVc::Row::Weight, "3"}}});
}

TEST_P(WaysIn, OfInterest) {
  // Both documents below refer to this code, the customer account in IntCode and the interest rate
  // in Code. They write it as "loan", so small letters have to lead to the stored LOAN in each of
  // the three ways.
  Record<IntCodeVc> code(IntCodeVc{.Code = "LOAN", .Name = "Loans"});
  StoreRecord(code);
  // The change gives the account to another customer, 1002 instead of 1001, while its own code and
  // its interest code stay.
  comeInAlike(CustAccountClass,
              {{.name = "customer account",
                .values = {{&CustAccVc::Code, "a1"}, {&CustAccVc::CustCode, "1001"}, {&CustAccVc::IntCode, "loan"}},
                .change = {&CustAccVc::CustCode, "1002"}}});
  // The rate has a decimal at first and none after the change, 4.5 and then 5, so both spellings
  // of a number are read.
  comeInAlike(IntRateClass, {{.name = "interest rate",
                              .values = {{&IntRateVc::Code, "loan"},
                                         {&IntRateVc::StartDate, "2026-01-01"},
                                         {0, &IntRateVc::Row::Rate, "4.5"}},
                              .change = {0, &IntRateVc::Row::Rate, "5"}}});
}

// Users never type bank transactions, so this one is only sent as a text command.
TEST_P(WaysIn, ABankTransactionHasTheRateOfItsDay) {
  // The session is marked as logged in by hand, so the test can send its STORE at once without a
  // command for logging in.
  TextSession session{.loggedIn = true};
  // Round brackets are needed here: they make a string of eleven tabs, while braces would make one
  // of two characters. Tabs separate the fields, so eleven of them after the date skip ten empty
  // fields and put "usd" in the eleventh. A field added in between would need one more tab.
  const std::string upToCurrency(11, '\t');
  // Each \r ends a line, and the empty line at the end closes the record. The answer is not kept,
  // as the check below looks at the stored record instead.
  AnswerTextCommand(session, "STORE\rT\rBankTransView\t0\t0\r\t\t\t\t2026-06-03" + upToCurrency + "usd\r\r", false);
  // A tLongDate is written as day, month, year, so {3, 6, 2026} is the 2026-06-03 of the command.
  // The clock stands at 30 June, so a rate looked up for today instead of for the day of the
  // transaction would show here if the two rates differ.
  EXPECT_EQ(FindLast(BankTransVc::By::ImportDate, tLongDate{3, 6, 2026})->ExchRate,
            GetExchangeRate("USD", {3, 6, 2026}));
}

// Another program reads a transaction, changes its date to one in another fiscal year, and sends it back. That year has
// a transaction with the same number, which must stay.
TEST_P(WaysIn, AStoredVoucherIsCorrectedAndReplacesNoOther) {
  using T = TransactionVc;
  TextSession session{.loggedIn = true};
  // Lets the commands below be written with | where a tab belongs. The text is taken by value, so
  // the caller's string stays as it is. Tabs that are already in it, as in a record cut from an
  // answer, pass through unchanged.
  const auto say = [&](std::string text) {
    std::ranges::replace(text, '|', '\t');
    return AnswerTextCommand(session, text, false);
  };
  // The two amounts stand in the same column, 100 and -100, and add up to zero. The answer is kept
  // because the test later cuts the record out of it, just as the other program would.
  const std::string stored = say("STORE\rT\rTransactionView|4|0\r||Rent|2027-01-05\r5010|||100\r1930|||-100\r\r");
  // The search goes by date and not by number, since the program chooses the number. It may end at
  // another transaction, so the text is checked next. A failure there stops the test and prints
  // the answer.
  auto rent = FindUpTo(T::By::TransDate, tLongDate{5, 1, 2027});
  ASSERT_EQ(rent->TransText, "Rent") << stored;
  // The other transaction has the same number but belongs to the fiscal year of 2 January 2026. It
  // is the one that would be overwritten if the number were kept when the date moves to 2026.
  const TransactionName other{FiscalYearHandle({2, 1, 2026}), rent->Number};
  // The text is copied now, to be compared after the changes. It must not be empty, or the
  // comparison at the end would prove little.
  const Str<60> text = Find<T>(other.sourceType, other.number)->TransText;
  ASSERT_FALSE(text.empty());

  std::string record = stored;
  // Removes the first four lines of the answer, each with its \r, so that the record comes first.
  // If no \r is left, npos + 1 wraps to 0 and nothing is erased.
  for (int line = 0; line < 4; line++) record.erase(0, record.find('\r') + 1);
  // The first \r of the pair is kept, as it ends the last row, and the empty line is cut off. So a
  // further row can be added before the record is closed again.
  record.resize(record.find("\r\r") + 1); // up to its last row
  // Both dates have ten characters, and only the first place where the old one stands is replaced.
  record.replace(record.find("2027-01-05"), 10, "2026-06-15");
  // The last number is 1 here, while the first command had 0. The same start serves both attempts
  // below.
  const std::string again = "STORE\rT\rTransactionView|4|1\r";
  // The new date alone is not enough: the answer has to carry the number of the message
  // AddDateRow. The "\r" adds the empty line that closes the record.
  EXPECT_THAT(say(again + record + "\r"), testing::HasSubstr(std::to_string(msg::AddDateRow)));
  // The same record is sent once more, now with one row added after its last one. Its outcome is
  // then read from the database.
  EXPECT_THAT(say(again + record + "|2||DEMO\r\r"), testing::StartsWith("T\t\r-1\t"));
  EXPECT_EQ(Find<T>(other.sourceType, other.number)->TransText, text.view());
  // The buffer still holds the transaction as it was before the change, so it is read again by its
  // id. That the id still leads to it shows that the stored transaction was changed and no second
  // one was made.
  EXPECT_TRUE(ReadRecordById(T::number, rent.id, rent.buffer()));
  EXPECT_EQ(rent->SourceType, other.sourceType);
  EXPECT_EQ(rent->TransDate, (tLongDate{15, 6, 2026}));
  // The number is now the one given in the year 2026. The number just before it has to be taken,
  // so the transaction was put after an existing one.
  EXPECT_TRUE(Exists<T>(rent->SourceType, rent->Number - 1)) << "the next number";
}
