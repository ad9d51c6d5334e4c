// The reports on activities and on the setup of the ledger.
#include "reports/reports.h"

#include "blocks/AccConvBlock.h"
#include "registers/ActivityVc.h"
#include "registers/BalRowVc.h"
#include "registers/CustVc.h"
#include "registers/ResRowVc.h"
#include "reports/activities/activities.h"
#include "reports/activities/door.h"

namespace {

// Runs reports by number over a few stored records and compares their lines, or a digest of them,
// with what the selection should let through. Simple records go in through put, while other tests
// build a record or a settings block themselves before they call linesOf.
class Lists : public BooksReport {
protected:
  template <class T> static void put(const T &fields) {
    Record<T> record(fields);
    StoreRecord(record);
  }
};

TEST_F(Lists, HaveTheActivitiesThatWereAskedFor) {
  JoinActivityReports();
  // Gives PrintLatestActivities a report number, so that it can run through linesOf like the
  // others.
  const ::Run latest[] = {{1000, [](RcVc &spec) {
                             Report report("Latest");
                             PrintLatestActivities(report, "A", 2, spec.Opt3);
                           }}};
  reports.add(latest);
  put(CustVc{.Code = "B", .Classes = "BIG,OLD"});
  for (const auto &[day, customer, person, done] :
       {std::tuple(1, "B", "EVA", 1), {2, "A", "PER", 1}, {3, "A", "EVA", 1}, {4, "A", "EVA", 0}, {9, "A", "EVA", 0}})
    put(ActivityVc{.CustCode = customer, .TransDate = D(2005, 3, day), .EMCode = person, .Done = std::int16_t(done)});
  // The digits are the days in printed order. Report 115 goes by customer, so A has 2, 3, 4 and 9
  // before B has 1. Report 116 puts days 4 and 9, which are not done, first.
  const struct {
    int report;
    Ask ask;
    std::string days;
  } cases[] = {
      {115, [](RcVc &) {}, "23491"},
      {116, [](RcVc &) {}, "49132"},
      {115, [](RcVc &spec) { spec.Opt3 = 0, spec.SelText2 = "EVA"; }, "31"},
      {116, [](RcVc &spec) { spec.SelText1 = "A", spec.sEndDate.day = 4; }, "432"},
      {116, [](RcVc &spec) { spec.SelText7 = "OLD,BIG"; }, "1"},
      {1000, [](RcVc &) {}, "43"},
      {1000, [](RcVc &spec) { spec.Opt3 = 0; }, "32"},
  };
  for (const auto &asked : cases) {
    std::string days;
    // Both options are on before the case is asked, so that a case can switch one off. Dates print
    // as 050304, so line[5] identifies a day only below 10.
    for (const auto &line : linesOf(asked.report, [&](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1, asked.ask(spec); }))
      if (line.starts_with("0503")) days += line[5];
    EXPECT_EQ(days, asked.days) << asked.report;
  }
}

TEST_F(Lists, NameTheRowsThatAnAccountStandsIn) {
  // Account 3010 is found inside the range of row 10, and in row 5 despite the minus before it.
  put(BalRowVc{10, "1000:3999", "", 1});
  put(BalRowVc{20, "3010", "", 2});
  Record<ResRowVc> row;
  row->SerNr = 5, row->Accounts = "4010,-3010", row->Kind = 1;
  StoreRecord(row);
  EXPECT_THAT(starting({"3010"}, linesOf(17, [](RcVc &spec) { spec.Opt3 = 1; })),
              ElementsAre("3010|Sales|||B10,I5|Income|"));
}

TEST_F(Lists, FindTheCodesWhoseAccountsAreMissing) {
  // The setup has to be without findings first, or the lines below could come from elsewhere.
  EXPECT_THAT(linesOf(67), ElementsAre());
  AccConvBlock bySalesKind[] = {{.Code = "S", .SalesAcc0 = "3010", .SalesAcc2 = "3010"}};
  StoreBlock(AccConvBlock::number, bySalesKind, sizeof bySalesKind);
  VATCodesBlock codes[] = {{.VATCode = "1", .OutputVATAcc = "2610", .InputVATAcc = "2640"}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  EXPECT_THAT(starting({"VAT", "No", "Unknown"}, linesOf(67)),
              ElementsAre("VAT code: S|", "No account given: |", "VAT code: 1|", "Unknown account: 2640|"));
}

} // namespace
