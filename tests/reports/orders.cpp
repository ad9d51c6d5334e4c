// The reports on orders, contracts and customers, for one small company. They have to agree with each other and with
// the documents.
#include "modules/ordering.h"
#include "reports/reports.h"

#include "modules/contracts/door.h"
#include "modules/contracts/invoicing.h"
#include "modules/sales/jobs.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "registers/UserVc.h"
#include "reports/contracts/door.h"
#include "reports/orders/door.h"

using testing::IsEmpty;

namespace {

// Compares the totals of many reports with each other and with the documents they describe, using
// three orders that the constructor enters and partly handles. The figures rest on what has been
// delivered and invoiced so far, so tests that add invoices, receipts or credit notes read the
// reports between these steps, and the order of the steps matters. The helpers reduce report lines
// to short strings, which keeps the expected values independent of empty columns.
class OrderReports : public Orders { // today is 5 March 2005
protected:
  // Order 1 is partly delivered and partly invoiced, order 2 is in dollars, and order 3 wants more than is in stock.
  OrderReports() {
    PrepareReports();
    JoinOrderReports();
    JoinContractReports();
    JoinContracts();
    Change<CustVc>("ACME", [](auto &customer) { customer.Name = "Acme"; });
    Put(UserVc{.UserCode = "EVA", .CommPct = 10});
    // With no rate on the items, the 10 percent of EVA decide the commission.
    for (const char *item : {"A", "WORK"}) Change<ItemVc>(item, [](auto &one) { one.CommPct = Blank; });
    receive("A", 12, 30);
    auto cheap = ordered("A", 10, 50);
    // The price is for two pieces and has a rebate of 20 percent: 10 * 50 / 2 * 0.8 = 200, or 20
    // for each piece.
    cheap.PriceUnit = 2, cheap.vRebate = 20, cheap.Sum = PriceOf(cheap.Quant, cheap);
    const auto first = take({cheap, text("Thanks")}, [](auto &order) { order.Objects = "P1,P2"; });
    // The invoice comes between the deliveries and takes only the first 4. Afterwards 7 are
    // delivered, 3 of them without an invoice, and 12 - 7 = 5 are left in stock.
    deliver(first, 4);
    invoiceFrom(first);
    deliver(first, 3);
    take({ordered("KIT", 1, 20)},
         [](auto &order) { order.CurncyCode = "USD", order.ExchRate = 800, order.Objects = "P2"; });
    // Two rows of 375 with VAT make 750, which is 600 without it.
    take({ordered("A", 3, 125), ordered("A", 3, 125)}, [](auto &order) { order.InclVAT = 1; });
  }

  static Record<OrderVc> take(const std::vector<OrderVc::Row> &rows, const std::function<void(OrderVc &)> &change) {
    auto order = orderOf(rows);
    // The change comes before the sums, since currency and VAT mode affect them.
    change(*order);
    SumTotals(*order);
    return entered(order);
  }
  // The lines that begin with one of `starts`, with blanks between their fields and without empty fields.
  static Lines figures(std::initializer_list<std::string_view> starts, const Lines &all) {
    Lines found;
    for (std::string line : starting(starts, all)) {
      std::ranges::replace(line, '|', ' ');
      // Runs of blanks become one, so an empty field leaves no trace. A blank at the start stays,
      // as in " Total open".
      line.erase(std::unique(line.begin(), line.end(), [](char a, char b) { return a == ' ' && b == ' '; }),
                 line.end());
      found.push_back(PStrTrimRight(line).str());
    }
    return found;
  }
  static Lines totalOf(int report, const Ask &ask = {}) { return figures({"Total", "Grand"}, linesOf(report, ask)); }
  static Lines numbersIn(int report, const Ask &ask) {
    Lines numbers;
    for (const std::string &line : starting({"1|", "2|", "3|"}, linesOf(report, ask)))
      numbers.push_back(line.substr(0, 1));
    return numbers;
  }
  static Ask status(std::int16_t variant) {
    // The variant is captured by value because the function returned here outlives this call.
    return [=](RcVc &spec) { spec.RepVariant = variant, spec.Opt3 = spec.Opt4 = spec.Opt5 = 1; };
  }
  // Enters a receipt with two rows, the payment and a rest that is settled without money, even if
  // the rest is 0. `day` dates the receipt, but the payment itself is always dated 2 April.
  static void pay(std::int32_t invoice, const m4val &amount, const tLongDate &day, const m4val &rest = 0,
                  std::int16_t kindOfRest = ReceiptRow::discount) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->OKFlag = 1, receipt->TransDate = day;
    AddRow(*receipt, {.RowKind = 1, .InvNr = invoice, .PaidDate = D(2005, 4, 2), .CustCode = "ACME", .RecVal = amount});
    AddRow(*receipt, {.RowKind = kindOfRest, .InvNr = invoice, .CustCode = "ACME", .RecVal = rest});
    SumRows(*receipt);
    entered(receipt);
  }
  static Record<InvoiceVc> byEva(Record<InvoiceVc> invoice) {
    invoice->SalesMan = "EVA";
    return stored(invoice);
  }
};

TEST_F(OrderReports, HaveOneOpenValueInEveryLayout) {
  // Open means not invoiced: order 1 has 200 - 80 = 120 left and order 3 has 600, together 720. In
  // pieces that is 6 + 6 = 12. Dollars get a total of their own.
  EXPECT_THAT(totalOf(54, status(0)), ElementsAre("Total 720.00", "Total 20.00 USD"));
  EXPECT_THAT(totalOf(54, status(1)), ElementsAre("Total 720.00", "Total 20.00 USD"));
  EXPECT_THAT(totalOf(54, status(2)), ElementsAre("Total 12 720.00", "Total 1 20.00 USD"));
  EXPECT_THAT(figures({"2|"}, linesOf(54, status(3))),
              ElementsAre("2 050305 KIT 1 20.00 20.00 USD", "2 050305 KIT 1 20.00 20.00 USD"));
  EXPECT_THAT(numbersIn(54, [](RcVc &spec) { spec.Opt3 = 1, spec.SelText4 = "P2"; }), ElementsAre("1", "2"));
  // Only order 1 has deliveries that are not invoiced yet.
  EXPECT_THAT(numbersIn(54, [](RcVc &spec) { spec.Opt4 = 1; }), ElementsAre("1"));

  // The 3 pieces delivered but not invoiced are worth 3 * 20 = 60. The invoice at the end must
  // come to the same, and has to be last because it uses up that value.
  for (const std::int16_t variant : {0, 1, 2})
    EXPECT_THAT(totalOf(118, status(variant)), ElementsAre(testing::EndsWith(" 60.00")));
  EXPECT_EQ(invoiceFrom(Find<OrderVc>(1))->NetSum, 60);
}

TEST_F(OrderReports, AreCoveredByTheStockOrNot) {
  const auto chosen = [](std::int16_t mode) { return numbersIn(64, [=](RcVc &spec) { spec.SelMode = mode; }); };
  EXPECT_THAT(chosen(0), ElementsAre("1", "2", "3"));
  EXPECT_THAT(chosen(1), ElementsAre("1", "2"));
  EXPECT_THAT(chosen(2), ElementsAre("3")) << "five are left, enough for each of its rows but not for both";
  // Still to be delivered are 3 of order 1 and 6 of order 3.
  EXPECT_THAT(figures({"A|", "KIT|"}, linesOf(120)), ElementsAre("A 9", "KIT 1")) << "under no category";
}

TEST_F(OrderReports, ValueOrdersWithoutVat) {
  const auto all = [](RcVc &spec) {
    spec.RepVariant = 2, spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt7 = spec.Opt8 = 1;
  };
  EXPECT_THAT(totalOf(4, all), ElementsAre("Total 800.00", "Total 20.00 USD"));
  // Here the dollars are converted: 20 at a rate of 800 are 160, and 800 + 160 = 960.
  EXPECT_THAT(totalOf(58), ElementsAre("Total 960.00 0.00"));
  // Order 1 has both objects and counts in full under each, so P2 has 200 + 160 = 360 from two
  // orders, 180 on average.
  EXPECT_THAT(figures({"P"}, linesOf(97)),
              ElementsAre("P1 200.00 1 200.00 200.00 1 200.00", "P2 360.00 2 180.00 360.00 2 180.00"));
  // The same 7 delivered pieces are worth 7 * 30 = 210 at cost and 7 * 20 = 140 at the sales
  // price.
  EXPECT_THAT(totalOf(7, status(0)), ElementsAre("Total 210.00"));
  EXPECT_THAT(totalOf(111, status(0)), ElementsAre("Total 140.00"));
}

TEST_F(OrderReports, FindEveryInvoiceOfAnOrder) {
  InvoiceDeliveries({});
  EXPECT_THAT(figures({"1|Invoice", "2|Invoice"}, linesOf(110, [](RcVc &spec) { spec.SerFrom = 1; })),
              testing::SizeIs(2));
  // With 4 and 3 already invoiced, 5 more make 12 against 7 delivered, and the order is listed.
  // The credit note takes the 5 back, so both are 7 and the line goes away.
  auto more = invoiceOf({with(sold("A", 5, 1), &Row::OrdRow, 0)});
  more->OrderNr = 1;
  more = stored(more);
  EXPECT_THAT(figures({"1|"}, linesOf(167)), ElementsAre("1 A 10 7 12"));
  auto credit = creditNoteOf(more->SerNr, {more.rows()[0]});
  credit->OrderNr = 1;
  stored(credit);
  EXPECT_THAT(figures({"1|"}, linesOf(167)), IsEmpty());
}

TEST_F(OrderReports, OfPurchasesCountInTheSuppliersUnits) {
  // In the first row, (12 - 4) / 2 * 50 = 200 is open if the quantity in receipts counts, and (12
  // - 2) / 2 * 50 = 250 if only what was received does. The second row has 7 for 5 ordered and
  // must add 0, not -80.
  Record<POVc> order(POVc{.SerNr = 1, .TransDate = D(2005, 3, 1)});
  AddRow(
      *order,
      {.RowKind = 1, .ItemCode = "A", .Qty = 12, .Price = 50, .ReceivedQty = 2, .InReceiptsQty = 4, .UnitFactor = 2});
  AddRow(*order, {.RowKind = 1, .ItemCode = "A", .Qty = 5, .Price = 40, .ReceivedQty = 7, .InReceiptsQty = 7});
  entered(order);
  EXPECT_THAT(totalOf(81, status(0)), ElementsAre("Total 200.00")) << "two came that nobody had ordered";
  EXPECT_THAT(totalOf(81, status(2)), ElementsAre("Total 8 200.00"));
  EXPECT_THAT(totalOf(81, status(1)), ElementsAre("Total 250.00"));
}

TEST_F(OrderReports, PreviewWhatTheContractsThenGive) {
  auto contract = NewRecord<ContractVc>();
  contract->CustCode = "ACME", contract->StartDate = D(2005, 2, 20), contract->PerInDays = 1, contract->PerLength = 10;
  contract->FrPrice = 4, contract->FrVATCode = "1";
  ContractVc::Row row;
  TakeRow(sold("WORK", 1, "33.33"_m), row);
  AddRow(*contract, row);
  SumTotals(*contract);
  entered(contract);
  RcVc year = {.sStartDate = D(2005, 1, 1), .sEndDate = D(2005, 12, 31)};
  ProposeUntilToday(year);
  EXPECT_EQ(year.sEndDate, Today()) << "nobody is billed in March for December";

  // One period costs 33.33 + 4 = 37.33, with VAT 46.6625, rounded to 46.66. Three periods are 3 *
  // 46.66 = 139.98. Rounding only their sum would give 139.99.
  EXPECT_THAT(totalOf(88, status(1)), ElementsAre("Total 46.66"));
  EXPECT_THAT(totalOf(89), ElementsAre("Total 139.98"));
  // Invoicing works from the global currentRun, so a report run between the preview and this call
  // could change what is billed.
  InvoiceContracts(currentRun);
  m4val total;
  // Invoice 1 is the one from the constructor.
  for (auto &invoice : Walk<InvoiceVc>().from(2)) total += invoice->Total;
  EXPECT_EQ(total, "139.98"_m);
  EXPECT_THAT(totalOf(89), ElementsAre("Total"));
}

TEST_F(OrderReports, FollowAnInvoiceUntilItIsPaid) {
  // The invoice is 300.01 * 1.25 = 375.01 after rounding. The credit note takes off 125 and the
  // receipt 100 + 5, which leaves 145.01.
  const std::int32_t number = byEva(invoiceOf({sold("WORK", 1, "100.01"_m), sold("WORK", 2, 100)}))->SerNr;
  byEva(creditNoteOf(number, {sold("WORK", 1, 100)}));
  pay(number, 100, D(2005, 4, 3), 5);
  const auto commission = [](std::int16_t variant, const tLongDate &from = {}) {
    return totalOf(72, [&](RcVc &spec) { spec.RepVariant = variant, spec.SelDate1 = from; }).back();
  };
  EXPECT_THAT(figures({"INV", "REC"}, linesOf(126, [=](RcVc &spec) { spec.SerFrom = number; })),
              ElementsAre("INV:2 050301 375.01 375.01", "INV:3 050301 -125.00 250.01", "REC:1 050403 -105.00 145.01"));
  EXPECT_THAT(figures({"||Total"}, linesOf(66)),
              ElementsAre(" Total open 145.01", " Total overdue 0.00", " Total open 145.01", " Total overdue 0.00"));
  // Variant 1 counts sales as far as they are paid. The discount counts as paid: 105 / 1.25 = 84,
  // and 10 percent of that is 8.40.
  EXPECT_EQ(commission(1, D(2005, 4, 1)), "Grand total 84.00 8.40");

  pay(number, "145.01"_m, D(2005, 5, 1));
  EXPECT_EQ(commission(0), "Grand total 200.01 20.00");
  EXPECT_EQ(commission(1), commission(0));
  // From 1 March to the payment date of 2 April are 32 days. The receipt's own date would give 33.
  EXPECT_THAT(figures({"ACME"}, linesOf(125, [](RcVc &spec) { spec.sEndDate = D(2005, 4, 30); })),
              ElementsAre("ACME Acme 32 2"));
  EXPECT_THAT(figures({"ACME"}, linesOf(125)), IsEmpty());

  const std::int32_t givenUp = byEva(invoiceOf({sold("WORK", 1, 100)}))->SerNr;
  // Unlike a discount, a write-off earns nothing: 25 of 125 are paid, so 100 of sales add only 20
  // to the 200.01.
  pay(givenUp, 25, D(2005, 5, 2), 100, ReceiptRow::writeOff);
  EXPECT_EQ(commission(1), "Grand total 220.01 22.00") << "a fifth of it was paid";
}

// An invoice that sums up orders has no items in its rows. The reports find the three that were sold in its list of
// sources.
TEST_F(OrderReports, ReadAnInvoiceThatSumsUpOrdersByItsSources) {
  InvoiceDeliveries({.RepVariant = 1});
  auto invoice = Find<InvoiceVc>(2);
  ASSERT_EQ(RowsOf(*invoice)[0].ArtCode, "");
  invoice->OKFlag = 1, invoice->SalesMan = "EVA";
  ASSERT_EQ(UpdateRecord(invoice), 0);
  EXPECT_EQ(totalOf(72).back(), "Grand total 60.00 6.00");
  EXPECT_THAT(figures({"2|"}, linesOf(57, [](RcVc &spec) { spec.Opt3 = 1, spec.SelCode1 = "A"; })),
              ElementsAre(testing::HasSubstr(" 60.00 ")));

  // A credit note for a third of the invoice takes back a third of the sales. A copy of the invoice sells the same
  // quantity again, but does not change the orders.
  const auto earned = [] { return totalOf(72).back(); };
  // A row of 20 against the 60 of the invoice is a third, so one of the three pieces goes back: 60
  // - 20 = 40 in sales, and a quantity of 2.
  auto sum = with(RowsOf(*invoice)[0], &Row::OrdRow, -1);
  sum.Sum = sum.Price = 20;
  byEva(creditNoteOf(2, {sum}));
  EXPECT_EQ(earned(), "Grand total 40.00 4.00");
  EXPECT_EQ(StatisticsOfItem("A", D(2005, 3, 1), D(2005, 3, 31)).quantity, 2);
  DuplicateRecord(InvoiceVc::number, invoice.buffer());
  invoice->OKFlag = 1;
  const auto copy = byEva(Record<InvoiceVc>(*invoice));
  EXPECT_EQ(earned(), "Grand total 100.00 10.00");
  // Only the sum is raised to 60 while the price stays 20, so the credit takes back the whole
  // copy: 100 - 60 = 40. The quantity is again 3 - 1 = 2.
  byEva(creditNoteOf(copy->SerNr, {with(sum, &Row::Sum, 60)}));
  EXPECT_EQ(earned(), "Grand total 40.00 4.00");
  EXPECT_EQ(StatisticsOfItem("A", D(2005, 3, 1), D(2005, 3, 31)).quantity, 2);
}

TEST_F(OrderReports, ListCustomersByTheirNames) {
  Put(CustVc{.Code = "A1", .Name = "Zed"});
  Put(CustVc{.Code = "Z1", .Name = "Bo", .Contact = "Ann"});
  // The range applies to names and not to codes: Acme and Bo lie in it, but Zed does not, although
  // its code is A1. The lines are also sorted by name.
  EXPECT_THAT(figures({"A", "Z"}, linesOf(3, [](RcVc &spec) { spec.Opt1 = spec.Opt2 = 1, spec.SelText1 = "A:C"; })),
              ElementsAre("ACME Acme", "Z1 Bo, Ann"));
}

} // namespace
