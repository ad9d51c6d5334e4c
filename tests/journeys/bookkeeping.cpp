// A user types the transactions of a new company for a month. All expected figures are worked out by hand. The test
// runs alone, and as the client of a server.
#include "classes/ledger.h"
#include "classes/reports.h"
#include "output/medium.h"
#include "output/runs.h"
#include "registers/AccountVc.h"
#include "registers/AutoTransVc.h"
#include "registers/TransactionVc.h"
#include "support/journey.h"
#include "windows/frame/commands.h"
#include "windows/frame/shell.h"
#include "windows/jobs/specifications.h"
#include "windows/records/fields.h"
#include "windows/records/matrix.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Bookkeeping : public Journey {
protected:
  void SetUp() override {
    screen.machine.setClock(2026, 2, 3);
    makeCompany();
  }

  // Types the text and Enter. A | in the text is typed as Enter, too.
  void type(std::string text) {
    std::ranges::replace(text, '|', '\r');
    screen.type(text + "\r");
  }
  void begin(int windowClass) { NewRecordCommand(OpenWindowOfClass(windowClass)); }
  void store() { screen.press(desk::Key::enter, true); }
  void close() { screen.closeWindow(screen.windows.current()); }
  void enter(int windowClass, std::initializer_list<std::string> lines) {
    begin(windowClass);
    for (const std::string &line : lines) type(line);
    store();
    EXPECT_THAT(top(), testing::EndsWith(": View")) << testing::PrintToString(screen.dialogs.errors);
    close();
  }
  // A row of an automatic transaction, which posts a share of the amount that the user types.
  struct Share {
    const char *account, *debit, *credit, *vatCode;
  };
  void enterAutoTransaction(const std::string &head, std::initializer_list<Share> rows) {
    using Row = AutoTransVc::Row;
    begin(AutoTransClass);
    type(head);
    for (int row = 0; const auto &[account, debit, credit, vatCode] : rows) {
      for (const auto &[column, text] : {std::pair(CellNumber(shell.current, row, &Row::Account), account),
                                         {CellNumber(shell.current, row, &Row::DebitText), debit},
                                         {CellNumber(shell.current, row, &Row::CreditText), credit},
                                         {CellNumber(shell.current, row, &Row::VATCode), vatCode}}) {
        ASSERT_TRUE(FocusField(shell.current, column));
        type(text);
      }
      row++;
    }
    store();
    close();
  }
  // Types a transaction. Each row is account, objects, debit and credit. The empty account after the last row stores
  // the transaction and begins the next one.
  void voucher(const std::string &date, const std::string &text, std::initializer_list<std::string> rows) {
    type(date + "||" + text + "|");
    for (const std::string &row : rows) type(row);
    type("");
  }

  // Runs a report for January. Returns its lines that begin with a digit or with one of the words below, with | between
  // the fields.
  static std::vector<std::string> january(int report, int windowClass, const std::function<void(RcVc &)> &ask = {}) {
    currentRun = {.Media = textInMemory, .rn = static_cast<std::int16_t>(report)};
    InitReportSpec(currentRun, windowClass);
    currentRun.Period2Str = GetPeriodDates("2026-01-01:2026-01-31", currentRun.sStartDate, currentRun.sEndDate);
    if (ask) ask(currentRun);
    RunReportWithOutput();
    std::vector<std::string> lines;
    std::istringstream text(TextInMemory());
    for (std::string line; std::getline(text, line, '\r');) {
      std::ranges::replace(line, '\t', '|');
      const auto begins = [&](const char *word) { return line.starts_with(word); };
      if (std::isdigit(line[0]) ||
          std::ranges::any_of(std::array{"|EUR", "||Opening", "||Closing", "||Total", "Total"}, begins))
        lines.push_back(line);
    }
    return lines;
  }
};
IN_BOTH_WAYS(Bookkeeping);

TEST_P(Bookkeeping, AgreesWithSumsByHand) {
  work({
      [&] {
        screen.choose("General ledger");
        begin(AccountClass);
        type("1950|Euro account");
        ASSERT_TRUE(FocusField(shell.current, FieldNumber(shell.current, &AccountVc::CurncyCode)));
        type("EUR");
        store(), close();
        enter(ExchRateClass, {"EUR|2026-01-10|1100"});
        enter(ExchRateClass, {"EUR|2026-01-20|1150"});
        enter(ObjectClass, {"north|Northern shop|DEPT"});
        enter(ObjectClass, {"south|Southern shop|DEPT"});
        // A fifth of the typed amount is VAT. IN is paid from the bank account, and OUT is received in cash.
        enterAutoTransaction("IN|Bought", {{"!", "80%", "", "#"}, {"2641", "20%", "", ""}, {"1930", "", "=", ""}});
        enterAutoTransaction("OUT|Sold", {{"!", "80%", "", "#"}, {"2611", "20%", "", ""}, {"1910", "=", "", ""}});
        enter(AccAmountClass,
              {"2025-12-31|Opening balances|", "1910||2000|", "1930||100000|", "2081|||50000", "2350|||52000"});
      },
      [&] {
        begin(TransactionClass);
        voucher("2026-01-05", "January", {"5010|north|10000", "in"});
        voucher("2026-01-09", "Week 2", {"3001|north||12500", "out"});
        voucher("2026-01-12", "Market", {"3001|south||6250", "out"});
        voucher("2026-01-15", "Berlin", {"1950||22000", "3108|south||"});
        voucher("2026-01-22", "Changed", {"1950|||5750", "1930|||"});
        voucher("2026-01-27", "Lamp", {"6110|south|333,33", "in"}); // 266.66 and 66.67 of VAT
        voucher("2026-02-02", "February", {"5010|north|10000", "in"});
        EXPECT_THAT(screen.dialogs.errors, IsEmpty());

        voucher("2026-01-28", "Mistyped", {"6110||100", "1910|||10"});
        EXPECT_THAT(std::exchange(screen.dialogs.errors, {}),
                    ElementsAre("The rows do not balance. Difference: 90,00"));
        screen.dialogs.answers = {desk::Answer::yes};
        screen.choose("Revert");
        close();
      },
      // The lamp was typed on the wrong account. The user adds a row with the right one, and strikes the wrong row out.
      [&] {
        screen.choose("Ledger transactions");
        type("2026.6|");
        screen.choose("Add date row");
        type("ann");
        ASSERT_TRUE(FocusField(shell.current, CellNumber(shell.current, 4, &TransactionVc::Row::Account)));
        type("5410|south|266,66");
        CommitFieldEdit(shell.current);
        MarkMatrixRow(shell.current, 0);
        screen.backspace();
        store();
        EXPECT_EQ(top(), "Ledger transaction: View");
        close();
      },
      // The expected bank charges are entered as a simulation, which then becomes a transaction.
      [&] {
        enter(SimulationClass, {"2026-01-31|Charges|", "6570||75", "2990|||"});
        const auto charges = [](RcVc &spec) { spec.SelText5 = "6570"; };
        EXPECT_THAT(january(20, RepTrialBalanceClass, charges), ElementsAre(testing::StartsWith("Total")));
        screen.choose("Simulations");
        screen.choose("Make ledger transactions");
      },
      [&] {
        EXPECT_THAT(january(20, RepTrialBalanceClass),
                    testing::ElementsAreArray({
                        "1910|Cash|2000,00|18750,00|20750,00|",
                        "1930|Bank account|100000,00|-4583,33|95416,67|",
                        "1950|Euro account|0,00|16250,00|16250,00|",
                        "2081|Share capital|-50000,00|0,00|-50000,00|",
                        "2350|Bank loans|-52000,00|0,00|-52000,00|",
                        "2611|Output VAT 25%|0,00|-3750,00|-3750,00|",
                        "2641|Input VAT|0,00|2066,67|2066,67|",
                        "2990|Other accrued costs and prepaid income|0,00|-75,00|-75,00|",
                        "3001|Sales in Sweden, VAT 25%|0,00|-15000,00|-15000,00|",
                        "3108|Sales to other EU countries|0,00|-22000,00|-22000,00|",
                        "5010|Rent|0,00|8000,00|8000,00|",
                        "5410|Consumable equipment|0,00|266,66|266,66|",
                        "6570|Bank charges|0,00|75,00|75,00|",
                        "Total||0,00|0,00|0,00|",
                    }));
        EXPECT_THAT(january(20, RepTrialBalanceClass, [](RcVc &spec) { spec.SelText4 = "SOUTH"; }),
                    ElementsAre("3001|Sales in Sweden, VAT 25%|0,00|-5000,00|-5000,00|",
                                "3108|Sales to other EU countries|0,00|-22000,00|-22000,00|",
                                "5410|Consumable equipment|0,00|266,66|266,66|", //
                                "Total||0,00|-26733,34|-26733,34|"));
        EXPECT_THAT(january(20, RepTrialBalanceClass, [](RcVc &spec) { spec.SelText1 = "1"; }),
                    ElementsAre("3001|Sales in Sweden, VAT 25%|0,00|-15000,00|-15000,00|",
                                "5010|Rent|0,00|8000,00|8000,00|",
                                "5410|Consumable equipment|0,00|266,66|266,66|", //
                                "Total||0,00|-6733,34|-6733,34|"));

        // 2000 euros came at 11.00, and 500 went at 11.50.
        const auto banks = [](RcVc &spec) { spec.SelText5 = "1930:1950", spec.Opt9 = 1; };
        EXPECT_THAT(january(6, RepGeneralLedgerClass, banks), testing::ElementsAreArray({
                                                                  "2026.1|2026-01-05|January||10000,00|90000,00||",
                                                                  "2026.5|2026-01-22|Changed|5750,00||95750,00||",
                                                                  "2026.6|2026-01-27|Lamp||333,33|95416,67||",
                                                                  "||Total|5750,00|10333,33|",
                                                                  "||Opening balance|||100000,00|",
                                                                  "||Closing balance|||95416,67|",
                                                                  "2026.4|2026-01-15|Berlin|22000,00||22000,00||",
                                                                  "|EUR|1100|2000,00||",
                                                                  "2026.5|2026-01-22|Changed||5750,00|16250,00||",
                                                                  "|EUR|1150||500,00|",
                                                                  "||Total|22000,00|5750,00|",
                                                                  "||Opening balance|||0,00|",
                                                                  "||Closing balance|||16250,00|",
                                                                  "||Total|27750,00|16083,33|",
                                                              }));
        // 10000 + 12500 + 6250 + 22000 + 5750 + 333.33 + 75
        EXPECT_EQ(january(6, RepGeneralLedgerClass).back(), "||Total|56908,33|56908,33|");
      },
  });
  EXPECT_THAT(screen.dialogs.errors, IsEmpty());
  EXPECT_EQ(CountRecords(TransactionVc::number), 8);
}

} // namespace
