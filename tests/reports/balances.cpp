// What accounts hold, before, in and after a period.
#include "reports/reports.h"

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

// The total is last year's result: income and costs begin anew each year.
TEST_F(Balances, OfATrialBalanceAreOpeningChangeAndClosing) {
  EXPECT_THAT(linesOf(20), ElementsAre("Account|Name|Opening|Change|Closing|",    //
                                       "1510|Receivables|125.00|-125.00|0.00|",   //
                                       "1910|Cash|1050.00|125.00|1175.00|",       //
                                       "Subtotal|1175.00|0.00|1175.00|",          //
                                       "2440|Payables|-1000.00|-80.00|-1080.00|", //
                                       "2610|VAT on sales|-25.00|0.00|-25.00|",   //
                                       "Subtotal|-1025.00|-80.00|-1105.00|",      //
                                       "3010|Sales|-100.00|0.00|-100.00|",        //
                                       "Subtotal|-100.00|0.00|-100.00|",          //
                                       "4010|Purchases|0.00|80.00|80.00|",        //
                                       "Subtotal|0.00|80.00|80.00|",              //
                                       "Total|50.00|0.00|50.00|"));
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

} // namespace
