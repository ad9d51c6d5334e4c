// The head of report pages, which names what the user has selected.
#include "output/reports.h"

#include "blocks/CompanyBlock.h"
#include "blocks/LockDatesBlock.h"
#include "registers/ObjectVc.h"
#include "reports/ledger/door.h"
#include "reports/orders/door.h"
#include "reports/purchase/door.h"
#include "reports/sales/door.h"
#include "reports/statements/door.h"
#include "reports/subledgers/door.h"

namespace {

// Prints a one-line page for a given report number and selection and reads back the text above
// that line. The constructor joins the report groups, because the phrases of a head come from the
// registered report. A test calls head with a filled-in selection and compares the result, in
// which line breaks separate the rows of the head.
struct PageHeads : ReportTest {
  PageHeads() {
    for (const auto join : {JoinLedgerReports, JoinOrderReports, JoinPurchaseReports, JoinSalesReports, JoinStatements,
                            JoinSubLedgerReports})
      join();
  }

  // The page head of a report, without title and date.
  std::string head(RcVc spec, std::string_view title = "Title") {
    spec.SerFrom = spec.SerTo = -1;
    spec.Media = Medium::printer;
    const ::Run *known = reports.find(spec.rn);
    ::Run run = known ? *known : ::Run{spec.rn, {}};
    run.body = [=](RcVc &) { Report(title).line().at(0, "x"); };
    reports.add({&run, 1});
    currentRun = spec;
    RunReportWithOutput();
    // Every call prints another job, so the newest one is read.
    const std::string page = company.screen.printers.jobs.back()->pages.at(0)->reading();
    const std::size_t begin = page.find('\n') + 1, end = page.find("\nx\n");
    return page.size() < 2 ? "" : page.substr(begin, end - begin);
  }
};

TEST_F(PageHeads, TellWhatAReportWasAskedFor) {
  CompanyBlock name = Settings<CompanyBlock>();
  name.Name = "Ovrin Ltd";
  StoreSettings(name);
  // The lock falls on the last day of the January period. A period that ends then is marked as
  // locked, and one that ends a day later, on 1 February, is not.
  LockDatesBlock locks{.LedgerLockDate = {31, 1, 2005}};
  StoreSettings(locks);
  // Report 19 has to print this name after the code that was selected.
  Record<ObjectVc> object;
  object->Code = "WAREHOUSE";
  object->Name = "The warehouse";
  StoreRecord(object);

  const RcVc january{.sStartDate = {1, 1, 2005}, .sEndDate = {31, 1, 2005}};
  const auto with = [&](int report, const std::function<void(RcVc &)> &change) {
    RcVc spec = january;
    spec.rn = static_cast<std::int16_t>(report);
    change(spec);
    return spec;
  };
  const std::string period = "Ovrin Ltd  Period 2005-01-01 : 2005-01-31 (locked)";
  // Among the selections, "A:A" shrinks to the single value A, while "X:" keeps its open end.
  const struct {
    RcVc spec;
    std::string head;
  } cases[] = {
      {with(2000, [](RcVc &) {}), "Ovrin Ltd"}, // a report that names no selections
      {with(60, [](RcVc &) {}), period},
      {with(60,
            [](RcVc &spec) {
              spec.sEndDate = {1, 2, 2005};
            }),
       "Ovrin Ltd  Period 2005-01-01 : 2005-02-01"},
      {with(57,
            [](RcVc &spec) { spec.SelText1 = "100:200", spec.SelCode1 = "A:A", spec.SelText2 = "X:", spec.Opt3 = 1; }),
       period + "\nOverview  Invoice 100 : 200\nAll salespersons\nItem A\nCustomer X : \nApproved"},
      // A phrase takes no line if the user has selected nothing for it.
      {with(1, [](RcVc &spec) { spec.Opt2 = spec.Opt4 = spec.Opt6 = spec.Opt7 = 1; }),
       period + "\nOverview  All invoices\nInvoices, credit notes and interest invoices\nNot approved"},
      {with(28, [](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1; }),
       period + "\nApproved and posted\nAll supplier payments"},
      {with(4, [](RcVc &spec) { spec.Opt2 = spec.Opt4 = spec.Opt7 = 1; }),
       period + "\nNot all invoiced - Finished  All numbers\nOverview  Printed orders only"},
      // The phrases on the left keep their own lines, even if there are fewer phrases on the right.
      {with(54, [](RcVc &spec) { spec.Opt3 = 1; }), "Ovrin Ltd  Values\nTo deliver\nOverview"},
      {with(19, [](RcVc &spec) { spec.SelText4 = "WAREHOUSE", spec.Opt82 = 1; }),
       period + "\nLast entered   Objects WAREHOUSE  The warehouse\nIncluding simulations"},
      {with(42, [](RcVc &spec) { spec.SelText6 = "DEP"; }),
       period + "\nLast entered   Amounts with decimals\nColumns: opening balance, change and closing balance\n"
                "All accounts\nOnly amounts with an object of this type"},
      {with(94, [](RcVc &spec) { spec.Opt4 = spec.Opt6 = spec.Opt7 = 1; }),
       period + "\nOrdinary and credit invoices  Prices excluding VAT\nNothing chosen"},
  };
  // The name bound in the loop hides the member function, so the call needs `this`.
  for (const auto &[spec, head] : cases) EXPECT_EQ(this->head(spec), head) << "report " << spec.rn;
  EXPECT_EQ(head(january, ""), ""); // reports without a title, such as vouchers, have no head
}

TEST_F(PageHeads, HaveMoreThanAHeadCanHold) {
  // Many selections at once must still leave the head with at most nine line breaks.
  const std::string most = head({.rn = 22,
                                 .Opt3 = 1,
                                 .Opt5 = 1,
                                 .SelText4 = "A,B",
                                 .Opt82 = 1,
                                 .sStartDate = {1, 1, 2005},
                                 .sEndDate = {31, 1, 2005}});
  EXPECT_LE(std::ranges::count(most, '\n'), 9);
}

} // namespace
