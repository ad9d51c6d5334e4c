// The journals of purchases, and what is owed to suppliers and persons. Today is 1 March 2005.
#include "modules/buying.h"
#include "registers/ExchRateVc.h"
#include "registers/OpenInvVc.h"
#include "registers/SimulationVc.h"
#include "reports.h"

namespace {

// The documents that these tests begin with:
//
//   invoice                                   total     paid                                    open
//   1  BOLT, 10 February, due 12 March      1250.00     500.00 on 20 February
//   2  OHIO, 2 March, in USD at 833.3333     100.00     33.33 twice on 5 March, 10.00 on account  33.34
//   3  credit note for 1, 3 March            125.00
//      5 March: 600.00 and a cash discount of 10.00 on 1, with a fee of 5.00                    15.00
//   4  cash invoice, 4 March, 10.00 of VAT   110.00
//   5  not approved, 5 March                 125.00
class PurchaseReports : public Buying {
protected:
  // Invoices and payments get their numbers in the order of these calls, and the tests refer to
  // them by number. The rate of 900 for dollars is in force from January, while the dollar invoice
  // has a rate of its own.
  PurchaseReports() {
    PrepareReports();
    put(ExchRateVc{.CurncyCode = "USD", .TransDate = D(2005, 1, 1), .ExchRate = 900});
    buy(with(invoiceOf(1250, {cost(1000)}), &PurchInvVc::InvoiceNr, "A-1"), D(2005, 2, 10));
    buy(inDollars(100, "833.3333"_m), D(2005, 3, 2));
    buy(crediting(1, invoiceOf(125, {cost(100)})), D(2005, 3, 3));
    // The two costs of 50 have different VAT codes, one of them empty, and the VAT is set by hand
    // to 10.00. At 12 percent of 50 it would be 6.00, so a report that calculates VAT itself can
    // be told from one that reads what was posted.
    auto cash = invoiceOf(110, {cost(50, "2"), cost(50, "")});
    cash->InvType = PurchaseInvoiceKind::cash, cash->VATVal = 10;
    buy(cash, D(2005, 3, 4));
    buy(with(invoiceOf(125, {cost(100)}), &PurchInvVc::OKFlag, 0), D(2005, 3, 5));

    posted(with(paymentOf({paying(1, 500)}), &SuppPayVc::TransDate, D(2005, 2, 20)));
    // The struck-out row may appear in a list of rows, but its 999.00 must not change a sum or a
    // balance.
    auto struck = paying(1, 999);
    struck.Excluded = 1, struck.VECode = "BOLT";
    posted(with(paymentOf({paying(1, 600), paying(1, 10, PaymentRow::discount), struck}), &SuppPayVc::BankFee, 5));
    // This payment has a payment mode that is no longer in the settings: a text file has brought other modes since.
    textImportRuns = true;
    const auto modes = SettingsRows<PayModesBlock>();
    // The modes are copied before StoreBlock replaces them with X alone, so that they can be put
    // back once the payment is posted. From then on X is found only on payment 3.
    std::vector<PayModesBlock> left(modes.begin(), modes.end());
    PayModesBlock lost[] = {{.PMCode = "X", .PMAccount = "1930"}};
    StoreBlock(PayModesBlock::number, lost, sizeof lost);
    posted(
        with(paymentOf({paying(2, "33.33"_m), paying(2, "33.33"_m), paying(-1, 10)}, 900), &SuppPayVc::PayMode, "X"));
    StoreBlock(PayModesBlock::number, left.data(), static_cast<int>(left.size() * sizeof left[0]));
    textImportRuns = false;
  }

  // Thirty days from 10 February is 12 March, and the discount ends on 20 February. The dates are
  // set before the invoice is stored because reports on open invoices sort and select by them.
  static void buy(Record<PurchInvVc> invoice, const tLongDate &day) {
    invoice->InvDate = invoice->TransDate = day;
    invoice->DueDate = DateAddDays(day, 30), invoice->DiscDate = DateAddDays(day, 10);
    stored(invoice);
  }
  // The options are set before `ask` runs, so a test can switch one off again. The default does
  // nothing but must exist, since calling an empty function would throw.
  static Lines ofAll(
      int report, const Ask &ask = [](RcVc &) {}) {
    return linesOf(report, [&](RcVc &spec) {
      spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = 1;
      ask(spec);
    });
  }
  static std::string shown(const m4val &amount) { return M4ValToText(amount, 2).str(); }
};

TEST_F(PurchaseReports, ListInvoicesAndPayments) {
  // Invoice 1 is from February and invoice 5 is not approved, so neither is listed. Dollars have a
  // total of their own, and the rest is 110 - 125 = -15.00.
  EXPECT_THAT(without(1, ofAll(26)),
              ElementsAre("2|050302||Ohio Tools|100.00|USD|", "3|050303||Bolt Works|-125.00||",
                          "4|050304||Bolt Works|110.00||", "Total||||100.00|USD|", "Total||||-15.00||"));
  EXPECT_THAT(without(2, ofAll(26, [](RcVc &spec) { spec.RepVariant = 1, spec.SelText1 = "3"; })),
              ElementsAre("4010|||-100.00|", "||VAT|-25.00|", "Total||||-125.00||"));
  // The bank gave 600 and the fee of 5. The payment with the lost mode was 76.66 dollars at 900,
  // which is 689.94. The payment of 500 was in February.
  EXPECT_THAT(starting({"B|", "|Unknown", "|Total"}, ofAll(28)),
              ElementsAre("B|Bank||1930|605.00|", "|Unknown payment modes|||689.94|", "|Total|||1294.94|"));
  // These are purchases without VAT: for BOLT the credit note of 100 cancels the two costs of 50
  // on the cash invoice.
  EXPECT_THAT(without(1, linesOf(30)),
              ElementsAre("BOLT|Bolt Works|0.00|", "OHIO|Ohio Tools|833.33|", "Total||833.33|"));
}

TEST_F(PurchaseReports, ShowWhatApprovedPaymentsAreGoingToPost) {
  stored(with(paymentOf({paying(1, 5)}), &SuppPayVc::ApprovedFlag, 1));
  stored(with(paymentOf({paying(1, 6)}), &SuppPayVc::ApprovedFlag, 0));
  const Lines lines = linesOf(112, [](RcVc &spec) { spec.Opt1 = SuppPayVc::number, spec.RepVariant = 1; });
  // Both numbers are looked for but one line is expected, so payment 5, which is not approved,
  // would make this fail if it were printed.
  EXPECT_THAT(starting({"4|", "5|"}, lines), ElementsAre(testing::EndsWith("|5.00|")));
}

TEST_F(PurchaseReports, AgreeWithEachOtherAndWithTheLedger) {
  // The days run from the one before the first invoice to the one after the last payment, so each
  // document is seen both before and after it counts.
  for (tLongDate day = D(2005, 2, 9); day <= D(2005, 3, 6); day = DateAddDays(day, 1)) {
    // Debts are credit balances, so the sign is turned. Money paid on account is on 1480 and
    // reduces what is owed.
    const m4val inLedger = 0 - AccountSums({"2440"}).upTo(day).net() - AccountSums({"1480"}).upTo(day).net();
    EXPECT_THAT(starting({"|Total"}, linesOf(31, [&](RcVc &spec) { spec.RepVariant = 3, spec.SelDate1 = day; })),
                ElementsAre("|Total|" + shown(inLedger) + "|"))
        << DateToText(day).view();
  }
  // This is 15.00 on invoice 1 and 33.34 dollars at 833.3333, or 277.83, less 10 dollars on
  // account at 900, or 90.00.
  EXPECT_EQ(owedOn("2440") + owedOn("1480"), "202.83"_m);
  EXPECT_EQ(linesOf(35).back(), "Total||750.00|-547.17|202.83||");
  EXPECT_EQ(linesOf(32).back(), "050401|2|OHIO|Ohio Tools|277.83|292.83|");

  // A payment that is not approved yet already reduces the open invoices, but is not in the supplier's ledger.
  stored(with(paymentOf({paying(1, 15)}), &SuppPayVc::TransDate, D(2005, 2, 25)));
  EXPECT_EQ(linesOf(35).back(), "Total||750.00|-547.17|202.83||");
  // 202.83 less the new 15.00 is 187.83.
  EXPECT_THAT(starting({"Total"}, linesOf(31, [](RcVc &spec) { spec.RepVariant = 2; })),
              ElementsAre("Total||187.83|0.00|0.00|0.00|187.83||"));

  // Money on account is used at the exchange rate at which it was paid.
  posted(paymentOf({paying(2, 5), paying(-1, -5)}, 800));
  EXPECT_THAT(linesOf(35).back(), testing::HasSubstr("|" + shown(owedOn("2440") + owedOn("1480")) + "||"));
}

TEST_F(PurchaseReports, ShowHowBalancesCameAbout) {
  stored(with(Find<PurchInvVc>(1), &PurchInvVc::PayStop, 1));
  // The stop shows as an asterisk at the invoice and as a note at the end. Payment 2 is one line
  // of 610.00, the 600 together with the discount.
  EXPECT_THAT(without(1, linesOf(31, [](RcVc &spec) { spec.SelText1 = "BOLT"; })),
              ElementsAre("BOLT|Bolt Works|||", "|Invoice|*1 (A-1)|050312|1250.00|15.00||",
                          "|Payment|1|050220|-500.00|", "|Credit note|3|050303|-125.00|", "|Payment|2|050305|-610.00|",
                          "||||Total|15.00|", "||||Total|15.00|", "||||Overdue|0.00|",
                          "* The invoice is stopped for payment|"));
  // With Opt3 each currency has its own balance. The cash invoice stands in both columns and
  // leaves 625.00 as it was, and the struck-out 999.00 has no balance beside it. The dollars go
  // from 100 to 23.34, with the money on account taken off.
  EXPECT_THAT(starting({"05", "Total"}, linesOf(35, [](RcVc &spec) { spec.Opt3 = 1; })),
              ElementsAre("050303|Credit note|3|125.00||625.00|", "050304|Cash invoice|4|110.00|110.00|625.00|",
                          "050305|Payment|2 (1)|600.00||25.00|", "050305|Discount|2 (1)|10.00||15.00|",
                          "050305|Payment|2 (1)|999.00|||", "050302|Invoice|2||100.00|100.00|",
                          "050305|On account|3|10.00||90.00|", "050305|Payment|3 (2)|33.33||56.67|",
                          "050305|Payment|3 (2)|33.33||23.34|", "Total||750.00|-735.00|15.00||",
                          "Total||0.00|23.34|23.34|USD|"));
}

TEST_F(PurchaseReports, ShowTheVatThatWasPosted) {
  // An invoice without VAT, though its cost has a code. It raises the base of code 1 to 833.33 -
  // 100 + 40 = 773.33 but leaves the VAT at 208.33 - 25 = 183.33, where 25 percent of the base
  // would be 193.33.
  stored(with(invoiceOf(40, {cost(40)}), &PurchInvVc::VATVal, 0));
  const Lines lines = linesOf(95, [](RcVc &spec) { spec.Opt2 = spec.Opt6 = spec.Opt7 = 1; });
  EXPECT_THAT(Lines(lines.end() - 5, lines.end()),
              ElementsAre("1||773.33|25.00|183.33|", "2||50.00|12.00|10.00|", "|Without VAT code|50.00|||",
                          "Total||873.33||193.33|", "With VAT||||1066.66|"));
  EXPECT_EQ(AccountSums({"2640"}).between(D(2005, 3, 1), D(2005, 3, 4)).net(), "183.33"_m);
  EXPECT_EQ(owedOn("2642"), -10);
}

TEST_F(PurchaseReports, ForecastWhatComesInAndGoesOut) {
  put(OpenInvVc{.InvNr = 7, .OpenVal = 400, .DueDate = D(2005, 3, 12), .CustCode = "ACME"});
  Record<SimulationVc> simulation(SimulationVc{.SerNr = 1, .TransDate = D(2005, 3, 1)});
  // Only the row on the bank account 1930 is a flow of money. The cost on 5010 balances the
  // simulation and is not in the forecast.
  AddRow(*simulation, {.Account = "1930", .Debit = Blank, .Credit = 50});
  AddRow(*simulation, {.Account = "5010", .Debit = 50, .Credit = Blank});
  StoreRecord(simulation);
  const auto flows = [](const Ask &ask) {
    return without(1, linesOf(124, [&](RcVc &spec) {
                     spec.Opt11 = spec.Opt12 = spec.Opt13 = 1;
                     ask(spec);
                   }));
  };
  // The forecast values the open 33.34 dollars at the current rate of 900, which gives 300.06 and
  // not the 277.83 at which they are in the ledger.
  EXPECT_THAT(flows([](RcVc &) {}), ElementsAre("050301|SIM:1|1930||50.00|-50.00|", "050312|PINV:1|BOLT||15.00|-65.00|",
                                                "050312|INV:7|ACME|400.00||335.00|",
                                                "050401|PINV:2|OHIO||300.06|34.94|", "Total|||400.00|365.06|34.94|"));
  // SerTo puts payments to suppliers off by ten days: 15.00 moves from 12 to 22 March, and the
  // dollar invoice moves to 11 April, past the last day asked for. What customers pay stays on its
  // date.
  EXPECT_THAT(flows([](RcVc &spec) {
                spec.Opt1 = 1, spec.Opt13 = 0, spec.Opt14 = 2, spec.SerTo = 10, spec.SelDate1 = D(2005, 4, 5);
              }),
              ElementsAre("050312|400.00||400.00|", "050322||15.00|385.00|", "Total|400.00|15.00|385.00|"));
  // Both invoices fall within 15 days. The discount on the dollar invoice ends on 12 March, and
  // the one on invoice 1 has ended, which leaves its due date, also 12 March.
  EXPECT_THAT(linesOf(32, [](RcVc &spec) { spec.Opt1 = spec.RepVariant = 1; }),
              ElementsAre("Overdue|0.00|", "Due in|0-15|days|292.83|", "16-30|days|0.00|", "Over 30|days|0.00|"));

  // An invoice is no longer open once it is on a payment, but the money stays in the bank until the payment is posted.
  auto coming = paymentOf({paying(1, 15)});
  coming->TransDate = D(2005, 3, 20), coming->ApprovedFlag = 1;
  stored(coming);
  // Payment 4 takes the place of invoice 1, and the total stays 365.06. The prefix of the old line
  // is looked for too, so that counting the 15.00 twice would show.
  EXPECT_THAT(starting({"050312|PINV", "050320", "Total"}, flows([](RcVc &) {})),
              ElementsAre("050320|PAY:4|B||15.00|335.00|", "Total|||400.00|365.06|34.94|"));
  posted(coming);
  EXPECT_EQ(flows([](RcVc &) {}).back(), "Total|||400.00|350.06|49.94|");
}

TEST_F(PurchaseReports, FollowTheAccountsOfPersons) {
  // Each expense is 10 dollars at 800, or 80.00. The one from February is the opening balance of
  // March.
  for (const tLongDate day : {D(2005, 2, 1), D(2005, 3, 1)}) {
    auto expense = NewRecord<ExpenseVc>();
    expense->PersonCode = "ANN", expense->TransDate = day, expense->OKFlag = 1;
    expense->CurncyCode = "USD", expense->ExchRate = 800;
    AddRow(*expense, {.RowKind = 1, .Account = "5010", .Sum = 10, .VATCode = "0"});
    stored(expense);
  }
  auto payment = NewRecord<PersPayVc>();
  payment->TransDate = D(2005, 3, 5), payment->PayMode = "C";
  AddRow(*payment, {.RowKind = 1, .PersonCode = "ANN", .Sum = 50});
  posted(payment);
  stored(with(payment, &PersPayVc::ApprovedFlag, 1)); // the same payment again, approved but not posted

  // The balance goes from 80 to 160 and, with the 50.00 that was paid, to 110. The copy that is
  // only approved would bring it down to 60.
  EXPECT_THAT(starting({"05", "Total"}, ofAll(93)),
              ElementsAre("050301|Expense|2  10.00 USD||80.00|160.00|", "050305|Payment|1|50.00||110.00|",
                          "Total||80.00|30.00|110.00||"));
  EXPECT_EQ(owedOn("2890"), 110);
  EXPECT_EQ(ofAll(91).back(), "Total||||10.00|USD|");
  EXPECT_THAT(starting({"CA|", "|Total"}, ofAll(92, [](RcVc &spec) { spec.SelText3 = "CA"; })),
              ElementsAre("CA|||1910|50.00|", "|Total|||50.00|"));
}

} // namespace
