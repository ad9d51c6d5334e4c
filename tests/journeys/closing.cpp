// The demo company closes a quarter with the standard statements, which have to agree with each other and with the books.
#include "support/journey.h"

#include "database/records/records.h"
#include "ledger/books/entries.h"
#include "ledger/books/references.h"
#include "output/medium.h"
#include "output/runs.h"
#include "registers/CashInVc.h"
#include "registers/CashOutVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/SuppPayVc.h"
#include "support/values.h"

#include <gmock/gmock.h>

#include <sstream>

namespace {

const tLongDate first = D(2026, 4, 1), last = D(2026, 6, 30);

// The fields of the lines of a report, by the first one of each; of lines that begin alike, the last.
using Figures = std::map<std::string, std::vector<m4val>>;
Figures FiguresOf(int report, const std::function<void(RcVc &)> &ask = {}) {
  currentRun = {.Media = textInMemory, .rn = static_cast<std::int16_t>(report), .sStartDate = first, .sEndDate = last};
  if (ask) ask(currentRun);
  RunReportWithOutput();
  Figures figures;
  std::istringstream lines(TextInMemory());
  for (std::string line; std::getline(lines, line, '\r');) {
    std::istringstream fields(line);
    std::string name;
    std::getline(fields, name, '\t');
    figures[name].assign(1, 0);
    for (std::string field; std::getline(fields, field, '\t');) figures[name].push_back(0 + TextToM4Val(field));
  }
  return figures;
}

class Closing : public Journey {
protected:
  void close(const std::function<void()> &step) {
    screen.machine.setClock(2026, 12, 18);
    makeDemo();
    work({[&] { logIn("demo", "demo"); }, step});
    EXPECT_THAT(screen.dialogs.errors, testing::IsEmpty());
  }
};
IN_BOTH_WAYS(Closing);

TEST_P(Closing, HasStatementsThatAgree) {
  close([] {
    const Figures accounts = FiguresOf(20), balances = FiguresOf(21), income = FiguresOf(22);
    m4val vat;
    for (const auto &[account, figures] : accounts) {
      if (!std::isdigit(account[0])) continue;
      SCOPED_TRACE(account);
      EXPECT_EQ(balances.at(account).at(4), account[0] == '1' ? figures.at(4) : 0 - figures.at(4));
      if (account[0] >= '3' && !account.starts_with("899")) {
        EXPECT_EQ(income.at(account).at(2), 0 - figures.at(3));
      }
      if (account.starts_with("26") && account != "2650") vat -= figures.at(3);
    }
    const m4val sales = income.at("Total Net sales").at(2), result = income.at("Result of the period").at(2);
    EXPECT_GT(sales, 100'000);
    EXPECT_EQ(balances.at("Total assets"), balances.at("Total equity and liabilities"));
    EXPECT_EQ(balances.at("Total Result so far").at(3), result);

    const Figures byDepartment = FiguresOf(22, [](RcVc &spec) { spec.SelText6 = "DEPT", spec.Opt3 = 1; });
    EXPECT_EQ(byDepartment.at("Result of the period"), income.at("Result of the period"));
    EXPECT_EQ(FiguresOf(22, [](RcVc &spec) { spec.SelText4 = "SHOP"; }).at("Result of the period").at(2),
              FiguresOf(83).at("SHOP").at(4));

    const Figures keyFigures = FiguresOf(19), boxes = FiguresOf(33);
    EXPECT_EQ(keyFigures.at("SALES").at(2), sales);
    EXPECT_EQ(keyFigures.at("GROSS").at(2) + income.at("Total Other operating income").at(2),
              income.at("Gross profit").at(2));
    const auto box = [&](const char *number) { return boxes.at(number).at(2); };
    EXPECT_EQ(box("49"), vat);
    EXPECT_EQ(box("49"), box("10") + box("11") + box("12") + box("30") + box("60") - box("48"));
  });
}

TEST_P(Closing, WritesItsAssetsOff) {
  m4val depreciation;
  close([&] {
    depreciation = FiguresOf(99).at("Depreciation").at(2);
    EXPECT_EQ(FiguresOf(109).at("Total").at(3), depreciation);
    currentRun.rn = 20;
    screen.dialogs.answers = {desk::Answer::yes}; // it has written off this quarter already
    RunMaintenance();
    EXPECT_THAT(std::exchange(screen.dialogs.errors, {}), testing::ElementsAre("Documents made: 1"));
    EXPECT_THAT(screen.dialogs.questions, testing::ElementsAre(testing::StartsWith("Some of these assets")));
  });
  EXPECT_GT(depreciation, 0);
  m4val simulated;
  for (const auto &simulation : Walk(SimulationVc::By::TransDate, D(2026, 12, 18))) simulated += simulation->DebitSum;
  EXPECT_EQ(simulated, depreciation);
}

TEST_P(Closing, FindsInThePostingJournalWhatDocumentsHavePosted) {
  const std::map<std::int16_t, Register> kinds = {
      {SourceType::invoice, InvoiceVc::number},          {SourceType::receipt, ReceiptVc::number},
      {SourceType::purchaseInvoice, PurchInvVc::number}, {SourceType::cashIn, CashInVc::number},
      {SourceType::cashOut, CashOutVc::number},          {SourceType::supplierPayment, SuppPayVc::number},
      {SourceType::goodsReceipt, GoodsInVc::number},     {SourceType::shipment, ShipVc::number},
      {SourceType::stockMovement, StockMovVc::number}};
  using Sums = std::map<std::string, m4val>; // by account
  std::map<std::int16_t, Sums> shown, posted;
  close([&] {
    for (const auto &[source, kind] : kinds) {
      FiguresOf(112, [kind = kind](RcVc &spec) { spec.Opt1 = kind, spec.RepVariant = 1; });
      constexpr std::string_view headings = "Credit\tVAT\t\r";
      std::istringstream summary(TextInMemory().substr(TextInMemory().find(headings) + headings.size()));
      for (std::string line; std::getline(summary, line, '\r') && !line.starts_with("Total");) {
        std::istringstream fields(line);
        std::array<std::string, 5> field; // account, objects, text, debit, credit
        for (std::string &each : field) std::getline(fields, each, '\t');
        shown[source][field[0]] += TextToM4Val(field[3]) - TextToM4Val(field[4]);
      }
    }
  });
  for (const auto &transaction : Walk(TransactionVc::By::TransDate).from(first).to(last))
    for (const AccountEntry &entry : EntriesOf(*transaction))
      posted[transaction->SourceType][std::string(entry.account)] += entry.net();
  for (const auto &[source, kind] : kinds) EXPECT_EQ(shown[source], posted[source]) << kind;
}

} // namespace
