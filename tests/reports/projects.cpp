// The reports on projects, all on the same work.
#include "modules/projectwork.h"
#include "registers/InvoiceVc.h"
#include "reports.h"
#include "reports/projects/door.h"

using testing::Contains;
using testing::IsSupersetOf;

namespace {

// P1 has five hours of advice under a fixed price of 900, an hour of design that is invoiced, driving, a hotel bill in
// dollars, an expense, and an order of which 4 in 10 are delivered. On P2 hours are not charged.
class ProjectReports : public ProjectWork {
protected:
  // The order of the calls decides what is on invoice 1. Only BO's hour of design exists when
  // invoiceProjects runs, so it alone is invoiced, for 80.00, and the work booked afterwards still
  // waits.
  ProjectReports() {
    PrepareReports();
    JoinProjectReports();
    Put(ProjectVc{.Code = "P2", .CustCode = "ABLE", .Name = "School", .TimeClass = 1});
    work({worked("BO", "DESIGN", 1)});
    invoiceProjects();
    // The budget is 10 x 90 for advice and 5 x 80 for design, 1300.00 together. The row that is
    // left out adds nothing to it.
    budget({planned("ADVICE", 10, 90, BudgetRowPriceMode::fixedPrice), planned("DESIGN", 5, 80),
            planned("DESIGN", 1, 7, BudgetRowPriceMode::leftOut)});
    work({worked("ANN", "ADVICE", 2, 2), worked("BO", "ADVICE", 3, 2), worked("BO", "KM", 10, 2),
          worked("ANN", "DESIGN", 6, 3, "P2")});
    // The rate is for 100 dollars, so 25 dollars at 800 cost 200.00.
    approve(PurchInvVc{.VECode = "INN", .ExchRate = 800}, {bought(2, 25)});
    approve(ExpenseVc{.PersonCode = "ANN"},
            {{.RowKind = 1, .Comment = "Taxi", .Sum = 50, .PRCode = "P1", .VATVal = 10}});
    order(4);
  }

  // The lines of a report, without empty fields.
  static Lines shown(int report, RcVc asked) {
    // `asked` replaces the whole spec, so it first takes over the medium, the report number and
    // the dates. Dates set by a test have no effect, and the other defaults of linesOf, such as -1
    // in SerFrom, are lost.
    Lines lines = linesOf(report, [&](RcVc &spec) {
      asked.Media = spec.Media, asked.rn = spec.rn, asked.sStartDate = spec.sStartDate, asked.sEndDate = spec.sEndDate;
      asked.Opt20 = 1;
      spec = asked;
    });
    for (std::string &line : lines) {
      // A run of bars becomes one bar. The comparison asks for two bars, or the zeros of "900.00"
      // would be merged too. A value that moves to another column is therefore not noticed.
      line.erase(std::unique(line.begin(), line.end(), [](char a, char b) { return a == '|' && b == '|'; }),
                 line.end());
      if (line.ends_with('|')) line.pop_back();
      if (line.starts_with('|')) line.erase(0, 1);
    }
    // linesOf has dropped the empty lines, but a line that had only bars becomes empty here.
    std::erase(lines, "");
    return lines;
  }
};

TEST_F(ProjectReports, ResultsHaveTheSameTotalsAtEveryLevel) {
  // Not invoiced: on P1 900 + 20 + 220 + 40 + 200, on P2 480. Cost of the work: 30 + 170 + 10 + 200 + 40 + 120 and 240.
  for (std::int16_t level = 0; level <= 5; level++) {
    EXPECT_EQ(shown(68, {.Opt11 = level, .Opt13 = 1}).back(), "All projects|1860.00|80.00|810.00|1130.00") << level;
    // Without Opt13 the third column is the budget, and the last is what remains of it: 1300 -
    // 1860 - 80 = -640.
    EXPECT_EQ(shown(68, {.Opt11 = level}).back(), "All projects|1860.00|80.00|1300.00|-640.00") << level;
  }
  EXPECT_THAT(
      shown(68, {.SelText3 = "ACME", .Opt11 = 3, .Opt13 = 1}),
      IsSupersetOf({"ADVICE|900.00|170.00|730.00", "Time|900.00|80.00|200.00|780.00",
                    "Sales order 1 *|050305|200.00|0.00|120.00|80.00", "All projects|1380.00|80.00|570.00|890.00"}));
}

TEST_F(ProjectReports, ResultsHaveFinishedOrdersToo) {
  auto order = Find<OrderVc>(1);
  order->OpenFlag = 0;
  // With all ten delivered and invoiced, the order moves from the first column to the second:
  // 500.00 less a cost of 300.00.
  order.rows()[0].ShipOKQty = order.rows()[0].InvoicedQty = 10;
  StoreRecord(order);
  EXPECT_THAT(shown(68, {.SelText1 = "P1", .Opt11 = 3, .Opt13 = 1}),
              Contains("Sales order 1|050305|0.00|500.00|300.00|200.00"));
}

TEST_F(ProjectReports, ResultsHaveWhatWasCreditedOnlyWhileNothingHasReplacedIt) {
  // Each call leaves its invoice in the books, so the second report has the credit note of the
  // first call as well as the new invoice.
  const auto bill = [](Record<InvoiceVc> invoice) {
    invoice->PRCode = "P1";
    stored(invoice);
    return shown(68, {.SelText1 = "P1", .Opt11 = 1, .Opt13 = 1});
  };
  auto invoice = Find<InvoiceVc>(1);
  invoice->OKFlag = 1;
  ASSERT_EQ(UpdateRecord(invoice), 0);
  EXPECT_THAT(bill(creditNoteOf(1, {sold("DESIGN", 1, 80)})),
              IsSupersetOf({"Credit note|-80.00|-80.00", "All projects|1380.00|0.00|570.00|810.00"}));
  EXPECT_EQ(bill(invoiceOf({sold("DESIGN", 1, 70)})).back(), "All projects|1380.00|70.00|570.00|880.00");
}

TEST_F(ProjectReports, MarginsAgreeWithWhatTheyAreMadeOf) {
  const std::string kinds[] = {"980.00|780.00|79.6", "260.00|20.00|7.7", "20.00|10.00|50.0", "500.00|200.00|40.0"};
  const Lines byKind = shown(172, {.SelText1 = "P1"});
  for (std::int16_t kind = 1; kind <= 4; kind++) {
    // Two lines stand before the four kinds. Time, for example, is 900 + 80 less a cost of 200,
    // and 780 of 980 is 79.6 percent.
    EXPECT_THAT(byKind[1 + kind], testing::EndsWith("|" + kinds[kind - 1]));
    EXPECT_EQ(shown(171, {.SelText1 = "P1", .Opt1 = kind}).back(), "Total|" + kinds[kind - 1]);
  }
  for (const std::int16_t layout : {0, 1, 2})
    EXPECT_EQ(shown(172, {.Opt11 = layout}).back(), "All projects|2240.00|1250.00|55.8");

  // The taxi is here without its VAT: 50 - 10 = 40.00.
  EXPECT_THAT(without(1, shown(114, {.Opt2 = 1, .Opt3 = 1, .Opt4 = 1, .Opt5 = 1})),
              ElementsAre("1|P1|TRAVEL|2|Hotel|200.00", "1|P1|1|Taxi|40.00", "Total|240.00"));
  EXPECT_EQ(shown(114, {.SelText1 = "OTHER", .Opt2 = 1, .Opt4 = 1, .Opt5 = 1}).back(), "Total")
      << "expenses are those of employees";
}

TEST_F(ProjectReports, TimeAndValuesByPersonAndProject) {
  EXPECT_THAT(without(1, shown(70, {.RepVariant = 1})),
              ElementsAre("ANN|Ann|2.00|6.00|8.00|25.0", "BO|Bo|4.00|4.00|100.0", "Total|6.00|6.00|12.00|50.0"));
  // The ten kilometres count as quantity beside the twelve hours. The value is 450 + 80 + 480 +
  // 20, with advice at its hourly price and not at the fixed 900.
  for (const std::int16_t layout : {0, 2, 3})
    EXPECT_THAT(shown(70, {.RepVariant = layout, .Opt2 = 1, .Opt3 = 1}), Contains("Total|22.00|1030.00")) << layout;
  EXPECT_THAT(without(2, shown(174, {.SelText2 = "P1"})),
              ElementsAre("Ann|180.00|40.00|180.00|40.00", "Bo|270.00|20.00|80.00|350.00|20.00",
                          "Total|450.00|20.00|40.00|80.00|530.00|20.00|40.00"));
  // Without the user's record the report has no name to print and falls back on the code.
  DeleteRecordById(Find<UserVc>("BO"));
  EXPECT_THAT(shown(174, {.SelText1 = "BO"}), Contains("BO|270.00|20.00|80.00|350.00|20.00"));
  // The hour of design is left out here because it is invoiced. P1 has 450 of time and 20 + 220 +
  // 40 of other work, and 730 less a cost of 420 leaves 310.
  EXPECT_THAT(without(1, shown(117, {.Opt2 = 1})),
              ElementsAre("P1|Bridge|450.00|280.00|730.00|310.00", "P2|School|480.00|480.00|240.00",
                          "Total|930.00|280.00|1210.00|550.00"));
  EXPECT_THAT(without(1, shown(69, {.RepVariant = 1, .Opt2 = 1})), ElementsAre("P2|School|ABLE", "P1|Bridge|ACME"));
}

TEST_F(ProjectReports, ThePreviewIsTheInvoiceThatTheJobMakes) {
  plan(D(2005, 3, 1), "300");
  invoicePlan();
  // The net amount takes the fixed price, not the 450 worked: 900 + 280 + 200 - 300 = 1080.
  EXPECT_THAT(shown(175, {.SelText1 = "P1", .Opt4 = 1, .Opt7 = 1}),
              IsSupersetOf({"ADVICE|Advice|450.00|900.00", "Project total|930.00|1300.00", "Work|900.00|1",
                            "Order 1|200.00|1", "Prepayment|-300.00|1", "Net|1080.00", "Total|1321.40"}));
  EXPECT_EQ(shown(132, {.SelText1 = "P1", .SelText2 = "ADVICE", .Opt1 = 3}).back(), "Total|450.00|900.00");
  // Invoice 1 and the prepayment are the only invoices so far, so the preview has stored nothing
  // and the real one gets number 3.
  EXPECT_EQ(CountRecords(InvoiceVc::number), 2);
  invoiceProjects({.SelText2 = "P1"});
  EXPECT_EQ(Find<InvoiceVc>(3)->Total, "1321.40"_m);
}

TEST_F(ProjectReports, WorkToInvoiceEndsWithWhatWaits) {
  const RcVc onlyToInvoice = {.SelText1 = "P1", .Opt2 = 1, .Opt7 = 1};
  const Lines total = shown(175, onlyToInvoice);
  EXPECT_THAT(total.back(), testing::StartsWith("Total|"));
  // P2 gets such a sheet too, to show that the count of 1 keeps to the project asked for.
  for (const char *project : {"P1", "P2"}) {
    auto sheet = sheetOf({worked("ANN", "ADVICE", 1, 1, project)});
    sheet->OKFlag = 0;
    ASSERT_EQ(InsertRecord(sheet), 0);
  }
  plan(D(2005, 3, 1), "300");
  const Lines lines = shown(175, onlyToInvoice);
  // Taking the last three lines is undefined if there are fewer.
  ASSERT_GE(lines.size(), 3u);
  EXPECT_EQ(Lines(lines.end() - 3, lines.end()),
            (Lines{total.back(), "Time sheets that are not approved: 1", "A prepayment is due. Projects: P1"}));
}

} // namespace
