// The journals of invoices and receipts, and what customers owe. Today is 5 March 2005.
#include "modules/selling.h"
#include "reports/reports.h"

#include "blocks/AgeLimitsBlock.h"
#include "ledger/books/balances.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "registers/ExchRateVc.h"

namespace {

// The documents that these tests begin with:
//
//   invoice                               total     paid                            open
//   1  10 January, due 31 January       1250.00     500.00 on 20 February
//   2  2 March, due 31 March, in USD     250.00     at 800                          250.00
//   3  credit note for 1, 3 March        125.00
//      4 March: 600.00 and a cash discount of 10.00 on 1, 40.00 on account           15.00
//   4  cash invoice, 4 March              56.00
//   5  not approved, 5 March             100.00
class SalesReports : public Selling {
protected:
  // The order of the calls gives invoices 1 to 5 and receipts 1 and 2 their numbers, which the
  // tests use. The accounts must exist before the settings name them.
  SalesReports() {
    PrepareReports();
    Books::addAccount("2420");
    Books::addAccount("6570");
    Change<SalesAccBlock>([](auto &accounts) { accounts.OnAccAcc = "2420", accounts.FeeAcc = "6570"; });
    // The new name sorts after Oilco although the code ACME sorts before OIL, so lists by name and
    // by code differ.
    Change<CustVc>("ACME", [](CustVc &customer) { customer.Name = "Zenith", customer.OnAccount = 1; });
    Put(CustVc{.Code = "OIL", .Name = "Oilco", .CustCat = "BIG", .CurncyCode = "USD"});
    Put(ObjectVc{.Code = "NORTH", .OTCode = "DEP"});

    sell(invoiceOf({with(sold("WORK", 10, 100), &Row::Margin, 400)}), D(2005, 1, 10), [](InvoiceVc &invoice) {
      invoice.PayDate = D(2005, 1, 31), invoice.CashDiscDays = 10, invoice.CashDiscPrc = 20;
    });
    // The prices include VAT. Of the 200 dollars for WORK 160 are net, or 1280.00 at 800 for 100
    // dollars, and the 50 for B have no VAT and are 400.00.
    sell(invoiceOf({with(sold("WORK", 2, 100), &Row::Margin, 700), with(sold("B", 5, 10, "0"), &Row::Margin, 365)}),
         D(2005, 3, 2), [](InvoiceVc &invoice) {
           invoice.CustCode = "OIL", invoice.CurncyCode = "USD", invoice.ExchRate = 800;
           invoice.InclVAT = 1, invoice.Objects = "NORTH", invoice.SalesMan = "EVA";
         });
    sell(creditNoteOf(1, {with(sold("WORK", 1, 100), &Row::Margin, 40)}), D(2005, 3, 3));
    sell(invoiceOf({sold("WORK", 1, 50, "2")}), D(2005, 3, 4),
         [](InvoiceVc &invoice) { invoice.InvType = InvoiceKind::cash, invoice.PayDeal = "K"; });
    sell(invoiceOf({sold("WORK", 1, 80)}), D(2005, 3, 5), [](InvoiceVc &invoice) { invoice.OKFlag = 0; });

    // Invoice 1 comes down to 1250 - 500 - 125 - 600 - 10 = 15.00. The row of 999 is switched off
    // by RowOff and must not count in sums, and the 40 belongs to no invoice.
    pay(D(2005, 2, 20), 0, {{.RowKind = ReceiptRow::payment, .InvNr = 1, .RecVal = 500}});
    pay(D(2005, 3, 4), 5,
        {{.RowKind = ReceiptRow::payment, .InvNr = 1, .RecVal = 600},
         {.RowKind = ReceiptRow::discount, .InvNr = 1, .RecVal = 10},
         {.RowKind = ReceiptRow::payment, .RowOff = 1, .InvNr = NoInvoice, .RecVal = 999},
         {.RowKind = ReceiptRow::payment, .InvNr = NoInvoice, .RecVal = 40}});
  }

  // `change` runs after the dates are set, so it can replace them, and before the name is looked
  // up, because it may choose another customer. It is a plain function pointer, so the lambdas
  // passed here cannot capture.
  static void sell(Record<InvoiceVc> invoice, const tLongDate &day, void (*change)(InvoiceVc &) = nullptr) {
    invoice->InvDate = invoice->TransDate = day;
    invoice->UpdStock = 0;
    if (change) change(*invoice);
    invoice->Addr0 = Find<CustVc>(invoice->CustCode)->Name;
    stored(invoice);
  }
  static void pay(const tLongDate &day, const m4val &fee, std::initializer_list<ReceiptVc::Row> rows) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = day, receipt->PayMode = "B", receipt->BankFee = fee, receipt->OKFlag = 1;
    // Each row is copied, since the elements of an initializer list are constant. The sums are
    // made once all rows are in, before the receipt is stored.
    for (ReceiptVc::Row row : rows) {
      row.CustCode = "ACME", row.PaidDate = day;
      AddRow(*receipt, row);
    }
    SumRows(*receipt);
    EXPECT_EQ(InsertRecord(receipt), 0);
  }

  // Runs a journal for approved documents of all kinds.
  static Lines journal(
      int report, const Ask &ask = [](RcVc &) {}) {
    // `ask` comes last, so a test can switch off a kind of document that is on by default.
    return linesOf(report, [&](RcVc &spec) {
      spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = 1;
      ask(spec);
    });
  }
  static Lines owed(
      int variant, const Ask &ask = [](RcVc &) {}) {
    return without(1, linesOf(5, [&](RcVc &spec) {
                     spec.RepVariant = static_cast<std::int16_t>(variant);
                     ask(spec);
                   }));
  }
};

TEST_F(SalesReports, ListInvoicesWithTotalsByCurrency) {
  // Amounts in different currencies are not added up: 250 dollars stand alone, and the home
  // currency has 56 - 125 = -69.00.
  EXPECT_THAT(without(1, journal(1)),
              ElementsAre("2|050302|Oilco|Invoice|250.00|USD|", "3|050303|Zenith|Credit|-125.00||",
                          "4|050304|Zenith|Cash|56.00||", "|||USD|250.00|", "|||Home currency|-69.00|"));
  // This variant leaves out the VAT: 160 + 50 dollars, and 50 - 100 in home currency.
  EXPECT_THAT(starting({"|||USD", "|||Home"}, journal(1, [](RcVc &spec) { spec.RepVariant = 2; })),
              ElementsAre("|||USD|210.00|", "|||Home currency|-50.00|"));
  // Opt2 brings in invoice 5, which is not approved, and the line with asterisks follows it.
  EXPECT_THAT(without(1, journal(1, [](RcVc &spec) { spec.RepVariant = 3, spec.Opt2 = 1, spec.SelText1 = "4:5"; })),
              ElementsAre("4|050304|Zenith|Cash|56.00||", "5|050305|Zenith|Invoice|100.00||",
                          "||****** Verifikat saknas ******|", "|||Total|156.00|"));
  // The printed credit note has its amounts without a sign, and only the total below counts it as
  // negative.
  EXPECT_THAT(without(2, journal(1, [](RcVc &spec) { spec.RepVariant = 1, spec.SelText1 = "3"; })),
              ElementsAre(testing::StartsWith("3|Credit note|050303|050331|"), "ACME|Zenith|", "Credit of invoice 1|",
                          "WORK|1||100.00||100.00|1|", "|1|Net |100.00|VAT |25.00|125.00||", "|||||Total|-125.00|"));
}

TEST_F(SalesReports, HaveTheInvoicesThatWereAskedFor) {
  // Each case changes one or two choices, and `numbers` has the invoices that must remain, in the
  // order of the list. A new case has to keep to numbers of one digit, because only the first
  // character of a line is read.
  const struct {
    int report;
    Ask ask;
    std::string numbers;
  } cases[] = {
      {1, [](RcVc &spec) { spec.sStartDate = {}, spec.SelText2 = "ACME"; }, "134"},
      {1, [](RcVc &spec) { spec.SelText3 = "big "; }, "2"}, // users type codes in small letters and with blanks
      {1, [](RcVc &spec) { spec.SelText4 = " north"; }, "2"},
      {1, [](RcVc &spec) { spec.SelText6 = "dep"; }, "2"},
      {1, [](RcVc &spec) { spec.Opt4 = spec.Opt5 = 0; }, "3"},
      {1, [](RcVc &spec) { spec.Opt2 = 1, spec.Opt3 = 0; }, "5"},
      {57, [](RcVc &spec) { spec.SelText5 = "EVA"; }, "2"},
      {57, [](RcVc &spec) { spec.SelText1 = "1:3", spec.SelText2 = "ACME"; }, "3"},
      {57, [](RcVc &spec) { spec.SelCode1 = "B"; }, "2"},
  };
  for (const auto &[report, ask, numbers] : cases) {
    std::string listed;
    // Headings and totals do not begin with a digit, so only the lines of invoices count. linesOf
    // returns no empty lines, so there is a first character to look at.
    for (const std::string &line : journal(report, ask))
      if (std::isdigit(line[0])) listed += line[0];
    EXPECT_EQ(listed, numbers) << report;
  }
}

TEST_F(SalesReports, GiveSalesAndMarginsInHomeCurrencyWithoutVAT) {
  // Invoice 2 is 1280 + 400 = 1680.00, with the margins 700 and 365. The credit note takes off
  // both its 100.00 and its margin of 40.00.
  EXPECT_THAT(without(1, journal(57)), ElementsAre("2|050302|Oilco|1680.00|1065.00|", "3|050303|Zenith|-100.00|-40.00|",
                                                   "4|050304|Zenith|50.00|0.00|", "Total|||1630.00|1025.00|"));
  // Only item B is in the group GOODS, so the line for WORK drops out and the totals are those of
  // B alone.
  EXPECT_THAT(without(1, journal(57, [](RcVc &spec) { spec.RepVariant = 1, spec.SelCode2 = "GOODS"; })),
              ElementsAre("2|Invoice|050302|", "B|5||400.00|365.00|", "NORTH|400.00|365.00|", "Total||400.00|365.00|"));
}

TEST_F(SalesReports, CountTheDaysOfAPartMonthAsTheStatisticsDo) {
  for (const char *customer : {"", "ACME"})
    for (tLongDate cut = D(2005, 1, 9); cut <= D(2005, 3, 6); cut = DateAddDays(cut, 1)) {
      ItemFigures halves = ItemSalesInPeriod({}, cut).of("WORK", customer);
      halves += ItemSalesInPeriod(DateAddDays(cut, 1), {}).of("WORK", customer);
      ASSERT_EQ(halves, StatisticsOfItem("WORK", D(2005, 1, 1), D(2005, 3, 31), customer)) << DateToText(cut).view();
    }
  // Two sold less one credited is 1, the sales are 1280 - 100 and the margin is 700 - 40.
  EXPECT_EQ(ItemSalesInPeriod(D(2005, 3, 2), D(2005, 3, 3)).of("WORK"), (ItemFigures{1, 1180, 660}));
}

TEST_F(SalesReports, ExplainAllThatReceiptsTookOffInvoices) {
  // The customer paid 600 + 40, and the bank kept 5, so 635.00 came in. In the postings the
  // discount is added: 635 + 5 + 10 = 650.00. The row that is switched off is listed but is in
  // none of these sums.
  EXPECT_EQ(without(2, journal(13)),
            (Lines{"2||B|050304|", "1|ACME|||600.00|", "1|ACME||Cash discount|10.00|", "|ACME|||999.00|",
                   "|ACME|||40.00|", "||Paid||640.00|", "||Bank fee||5.00|", "||Received||635.00|", "B|||1910|635.00|",
                   "|Bank fee||6570|5.00|", "|Cash discount||3730|10.00|", "|Total|||650.00|"}));
}

TEST_F(SalesReports, SumThePostingsOfInvoicesByAccount) {
  const Lines lines = journal(65, [](RcVc &spec) { spec.RepVariant = spec.Opt1 = 1, spec.SelText1 = "3:5"; });
  // Invoice 5 is within the numbers asked for but is not approved, so it has no postings here.
  // Sales on 3010 stay on two lines because their VAT codes differ. Both sides come to 181: 56 +
  // 25 + 100 and 125 + 6 + 50.
  EXPECT_EQ(without(1, lines),
            (Lines{"3|050303|ACME|Zenith|-125.00|", "4|050304|ACME|Zenith|56.00|", "Total||||-69.00|",
                   "Account|Objects|Text|Quantity|Debit|Credit|VAT|", "1510||Receivables|||125.00||",
                   "1580||||56.00|||", "2610||VAT on sales||25.00|||", "2620|||||6.00||", "3010||Sales|-1|100.00||1|",
                   "3010||Sales|1||50.00|2|", "Total||||181.00|181.00|"}));
}

TEST_F(SalesReports, SayWhichInvoicesCannotBePosted) {
  RememberedSettings<PostingBlock>().PostInvoice = 0;
  // The cash invoice needs 1580, so it is the one that cannot be posted.
  DeleteRecordById(Find<AccountVc>("1580"));
  for (const int report : {65, 112}) {
    const Lines lines = journal(report, [](RcVc &spec) { spec.RepVariant = 1, spec.Opt1 = InvoiceVc::number; });
    EXPECT_EQ(lines.at(4), "*** Cannot be posted ***|");
    EXPECT_THAT(lines.back(), testing::EndsWith("missing from these sums: 1|"));
    // VAT on 2620 comes only from the cash invoice. That it is gone too shows that a document with
    // one bad account is left out as a whole, not just the row in question.
    EXPECT_THAT(starting({"1580", "2620"}, lines), ElementsAre());
  }
}

TEST_F(SalesReports, FollowEachOtherInOneFile) {
  company.screen.dialogs.files = {(company.screen.folder / "out.txt").string()};
  linesOf(87, [](RcVc &spec) { spec.Media = Medium::textFile, spec.Opt12 = spec.Opt13 = 1; });
  // The file has real tabs, not the bars of linesOf. The credit note comes from the journal of
  // invoices and 650.00 from that of receipts, so the second has not overwritten the first. The
  // invoice of 100.00 is not approved.
  EXPECT_THAT(company.screen.folder.read("out.txt"),
              testing::AllOf(testing::HasSubstr("Credit\t-125.00"), testing::HasSubstr("Total\t\t\t650.00"),
                             testing::Not(testing::HasSubstr("Invoice\t100.00"))));
  for (const bool toFile : {true, false}) {
    company.screen.printers.toFile = toFile;
    // The jobs of the round before would otherwise be counted again.
    company.screen.printers.jobs.clear();
    linesOf(87, [](RcVc &spec) { spec.Media = Medium::printer, spec.AskPrinter = spec.Opt12 = spec.Opt13 = 1; });
    const auto &jobs = company.screen.printers.jobs;
    ASSERT_EQ(jobs.size(), toFile ? 1u : 2u);
    // A file takes everything as one job, where the first and the last are the same, so only paper
    // can show that the second job does not ask for the printer again.
    EXPECT_TRUE(jobs.front()->asked && (toFile || !jobs.back()->asked));
  }
}

TEST_F(SalesReports, StayOnThePaperWithLongNames) {
  static const std::string name = "The Northern Company for Boots, Tents and Maps of Mountains.";
  Change<CustVc>("ACME", [](CustVc &customer) { customer.Name = customer.Contact = customer.WarnText2 = name; });
  Change<AccountVc>("1510", [](AccountVc &account) { account.Comment = name; });
  // The long name has to be in the transactions that exist already, since their texts are stored
  // with them and do not follow the customer.
  for (auto &transaction : Walk<TransactionVc>()) {
    transaction->TransText = transaction->Reference = name;
    StoreRecord(transaction);
  }
  // The width of a text is estimated as half the font height for each character: 20 characters at
  // height 10 that begin at 100 reach 200. The limit of 595 points is the width of an A4 sheet.
  for (const int report : {5, 6, 15, 34, 66, 170})
    for (const auto &page :
         pagesOf(company, report, [](RcVc &spec) { spec.SelText1 = spec.rn == 15 ? "" : "ACME", spec.Opt12 = 1; }))
      for (const desk::DrawnText &text : page->texts)
        EXPECT_LE(text.at.x + text.font.height / 2 * std::ssize(text.text), 595) << report << ": " << text.text;
}

TEST_F(SalesReports, HaveNoHeadAloneAtTheFootOfAPage) {
  // Many invoices of one line each, on pages of several heights, make the page break fall at
  // different places within an invoice.
  for (int i = 0; i < 30; i++) sell(invoiceOf({sold("WORK", 1, 50)}), D(2005, 3, 6));
  for (int inches = 5; inches <= 12; inches++) {
    company.screen.printers.printable.y = inches * 72;
    for (const auto &page : pagesOf(company, 57, [](RcVc &spec) { spec.RepVariant = spec.Opt3 = 1; })) {
      const std::string text = page->reading();
      // The last line is what stands between the last two line breaks, so a page must have at
      // least two of them. With fewer, `last` is npos and substr throws.
      const std::size_t foot = text.rfind('\n'), last = text.rfind('\n', foot - 1);
      EXPECT_EQ(text.substr(last, foot - last).find("Invoice"), std::string::npos) << inches << text.substr(last);
    }
  }
}

TEST_F(SalesReports, ShowHowOpenInvoicesCameToTheirBalance) {
  // Zenith is owing 15.00 but has 40.00 on account, which gives -25.00, while the overdue amount
  // does not take the money on account into it. The dollars are shown as such and are added to the
  // last total as 2000.00.
  EXPECT_EQ(
      owed(0, [](RcVc &spec) { spec.Opt3 = 1; }),
      (Lines{"ACME|Zenith|||", "|Invoice|1|050131|1250.00|15.00||", "|Credit note|3|050303|-125.00|",
             "|Receipt|1|050220|-500.00|", "|Receipt|2|050304|-610.00|", "|On account||||-40.00||", "||||Total|-25.00|",
             "||||Overdue|15.00|", "OIL|Oilco||USD|", "|Invoice|2|050331|250.00|250.00|USD|", "|||||250.00|USD|",
             "||||Total|2000.00|", "|||||250.00|USD|", "||||Total|1975.00|", "||||Overdue|15.00|"}));
  // On 2 March neither the credit note nor the second receipt has come, so 1250 - 500 is open, 30
  // days after 31 January. Oilco's invoice is not due yet and is left out.
  EXPECT_THAT(owed(1, [](RcVc &spec) { spec.Opt1 = 2, spec.SelDate1 = D(2005, 3, 2); }),
              ElementsAre("ACME|Zenith|||", "|1|050131|30||750.00||", "||||Total|750.00|", "||||Overdue|750.00|",
                          "||||Total|750.00|", "||||Overdue|750.00|"));
  EXPECT_THAT(starting({"ACME", "OIL"}, owed(3, [](RcVc &spec) { spec.Opt2 = 1; })),
              ElementsAre("OIL|Oilco|2000.00||", "ACME|Zenith|-25.00||"));
}

TEST_F(SalesReports, AgreeWithTheLedgerOnEveryDay) {
  for (tLongDate day = D(2005, 1, 9); day <= D(2005, 3, 5); day = DateAddDays(day, 1)) {
    // Money on account is on 2420 as a credit and lowers the sum. On the last day it is 2015 - 40
    // = 1975.00.
    const m4val inLedger =
        AccountSums({.account = "1510"}).upTo(day).net() + AccountSums({.account = "2420"}).upTo(day).net();
    EXPECT_THAT(starting({"|Total"}, owed(3, [&](RcVc &spec) { spec.SelDate1 = day; })),
                ElementsAre("|Total|" + M4ValToText(inLedger, 2).str() + "|"))
        << DateToText(day).view();
  }
}

TEST_F(SalesReports, PutWhatIsOwedIntoItsAge) {
  const auto ofZenith = [](const tLongDate &day) {
    // The first twelve characters are "ACME|Zenith|". If the customer is not in the report, `at`
    // throws and the test fails instead of reading past the end.
    return starting({"ACME"}, owed(2, [&](RcVc &spec) { spec.SelDate1 = day; })).at(0).substr(12);
  };
  // The invoice is due on this day and so not late yet. Fifteen days later it is still in the
  // second column, after 16 to 30 days in the third, and from day 31 in the last.
  EXPECT_EQ(ofZenith(D(2005, 1, 31)), "1250.00|0.00|0.00|0.00|1250.00||");
  EXPECT_EQ(ofZenith(D(2005, 2, 15)), "0.00|1250.00|0.00|0.00|1250.00||");
  EXPECT_EQ(ofZenith(D(2005, 2, 16)), "0.00|0.00|1250.00|0.00|1250.00||");
  EXPECT_EQ(ofZenith(D(2005, 3, 2)), "0.00|0.00|750.00|0.00|750.00||");
  EXPECT_EQ(ofZenith(D(2005, 3, 3)), "0.00|0.00|0.00|625.00|625.00||");
  RememberedSettings<AgeLimitsBlock>() = {.Days1 = 40, .Days2 = 60};
  // An empty date means today, 33 days after the due date. With a first limit of 40 days the 15.00
  // is back in the second column, and the money on account stands in the first.
  EXPECT_EQ(ofZenith({}), "-40.00|15.00|0.00|0.00|-25.00||");
}

TEST_F(SalesReports, ValueOpenInvoicesAtTheRateOfTheDay) {
  Put(ExchRateVc{.CurncyCode = "USD", .TransDate = D(2005, 3, 4), .ExchRate = 900});
  // The invoice was posted at 800 and the rate is now 900, so 250 dollars are worth 2250.00, a
  // gain of 250.00.
  EXPECT_THAT(owed(4), ElementsAre("OIL|Oilco|250.00|USD|2250.00|2000.00|250.00|", "Total||||2250.00|2000.00|250.00|"));
  EXPECT_THAT(without(1, linesOf(16)),
              ElementsAre("050131|1|ACME|Zenith|15.00|15.00|", "050331|2|OIL|Oilco|2250.00|2265.00|"));
  // The discount date of invoice 1 has passed, so its payment is expected on the due date.
  const auto byDiscount = [](const tLongDate &until) {
    return without(1, linesOf(16, [&](RcVc &spec) { spec.RepVariant = 1, spec.SelDate1 = until; }));
  };
  EXPECT_THAT(byDiscount(D(2005, 1, 31)), ElementsAre("050131|1|ACME|Zenith|15.00|15.00|"));
  // The discount of invoice 1 ended on 20 January, ten days after its date. Were it still counted,
  // the invoice would be in a list up to that day.
  EXPECT_THAT(byDiscount(D(2005, 1, 20)), testing::Not(testing::Contains(testing::HasSubstr("Zenith"))));
  // The dollar invoice is due on 31 March, 26 days from today.
  EXPECT_THAT(linesOf(16, [](RcVc &spec) { spec.Opt1 = 1; }),
              ElementsAre("Overdue|15.00|", "Due in|0-15|days|0.00|", "16-30|days|2250.00|", "Over 30|days|0.00|"));
}

TEST_F(SalesReports, LeadFromTheOpeningBalanceOfACustomerToTheClosingOne) {
  // For Zenith the month is the credit note of 125 and the receipt of 610 + 40, together -775. The
  // cash invoice changes nothing, as it is paid at once.
  EXPECT_THAT(without(1, linesOf(34)),
              ElementsAre("ACME|Zenith|750.00|-775.00|-25.00||", "OIL|Oilco|0.00|2000.00|2000.00||",
                          "Total||750.00|1225.00|1975.00||"));
  EXPECT_THAT(starting({"Total"}, linesOf(34, [](RcVc &spec) { spec.Opt3 = 1; })),
              ElementsAre("Total||750.00|-775.00|-25.00||", "Total||0.00|250.00|250.00|USD|"));
  EXPECT_THAT(starting({"05"}, linesOf(34, [](RcVc &spec) { spec.RepVariant = 1, spec.SelText1 = "ACME"; })),
              ElementsAre("050303|Credit note|3||125.00|625.00|", "050304|Cash invoice|4|56.00|56.00|625.00|",
                          "050304|On account|2||40.00|585.00|", "050304|Receipt|2 (1)||610.00|-25.00|"));

  // Only the open 15.00 and 2000.00 are on 1510. The 40.00 on account is on 2420, so this is more
  // than the 1975.00 of the customers' balances.
  EXPECT_EQ(AccountSums({"1510"}).upTo(D(2005, 3, 31)).net(), 2015);
  EXPECT_THAT(
      starting({"15", "||Closing"}, linesOf(60)),
      ElementsAre("1510|Receivables||", "||Closing balance|||2015.00|", "1580|||", "||Closing balance|||0.00|"));
  EXPECT_EQ(linesOf(60, [](RcVc &spec) { spec.SelText5 = "1580"; }).back(), "Total||0.00|0.00|0.00||");
}

// The later of two payments was posted first, so the ledger has rounded it to 2.56. The report has to show the same
// amount.
TEST_F(SalesReports, HaveTheCentsOfReceivablesWhereTheLedgerHasThem) {
  Change<SalesAccBlock>([](auto &accounts) { accounts.GainAcc = accounts.LossAcc = "3990"; });
  sell(invoiceOf({sold("WORK", 1, 1, "0")}), D(2005, 3, 6),
       [](InvoiceVc &invoice) { invoice.CustCode = "OIL", invoice.CurncyCode = "USD", invoice.ExchRate = "733.33"_m; });
  // The receipt of 9 March is stored before that of 8 March. One dollar is 7.33 and the 0.65 left
  // after a payment is 4.77, so the first one stored takes 2.56, although 0.35 dollars alone would
  // be 2.57.
  for (const int day : {9, 8}) {
    // pay() cannot be used here because it sets ACME as the customer and has no currency.
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = D(2005, 3, day), receipt->PayMode = "B", receipt->OKFlag = 1;
    receipt->CurncyCode = "USD", receipt->ExchRate = "733.33"_m;
    AddRow(*receipt, {.RowKind = ReceiptRow::payment,
                      .InvNr = 6,
                      .PaidDate = receipt->TransDate,
                      .CustCode = "OIL",
                      .RecVal = "0.35"_m});
    SumRows(*receipt);
    ASSERT_EQ(InsertRecord(receipt), 0);
  }
  // The day between the payments matters most: the sum of both is the same whichever has the
  // missing cent, but the balance on 8 March is not.
  for (const int day : {6, 8, 9}) {
    const m4val inLedger = AccountSums({.account = "1510"}).upTo(D(2005, 3, day)).net();
    EXPECT_THAT(starting({"||Closing"},
                         linesOf(60, [&](RcVc &spec) { spec.SelText5 = "1510", spec.sEndDate = D(2005, 3, day); })),
                ElementsAre("||Closing balance|||" + M4ValToText(inLedger, 2).str() + "|"))
        << day;
  }
}

TEST_F(SalesReports, LeaveOutWhatHasNoObjectOrSalesperson) {
  // Only invoice 2 has the object, so Zenith's opening balance and receipts must be gone from both
  // variants.
  for (const std::int16_t variant : {0, 1})
    EXPECT_EQ(linesOf(34, [=](RcVc &spec) { spec.SelText4 = "NORTH", spec.RepVariant = variant; }).back(),
              "Total||0.00|2000.00|2000.00||");
  EXPECT_THAT(owed(3, [](RcVc &spec) { spec.SelText2 = "EVA"; }),
              ElementsAre("OIL|Oilco|2000.00||", "|Total|2000.00|", "|Overdue|0.00|"));
}

TEST_F(SalesReports, TellWhatWasWrittenOffFromWhatWasPaid) {
  // The payment row has no amount and gives no line of its own. The write-off closes the last
  // 15.00 of invoice 1.
  pay(D(2005, 3, 5), 0,
      {{.RowKind = ReceiptRow::payment, .InvNr = 1}, {.RowKind = ReceiptRow::writeOff, .InvNr = 1, .RecVal = 15}});
  // Invoice 1 was paid 53 days after its date and 32 days after it was due. The write-off a day
  // later is shown but leaves these figures as they were.
  EXPECT_THAT(starting({"2|", "3|", "||5"}, linesOf(125, [](RcVc &spec) { spec.RepVariant = 1; })),
              ElementsAre("2|050304|53|32|", "3|050305|Write-off|", "||53|32|||"));
  EXPECT_THAT(starting({"1|", "||0", "||W"}, linesOf(66)),
              ElementsAre("1|050110|050220|500.00||||", "||050304|610.00||||", "||Write-off 050305|15.00||||"));
}

TEST_F(SalesReports, OwedByACustomerIsNotLessForAShorterListOfHisInvoices) {
  // An empty Ask is allowed here because linesOf checks it before the call. The name hides the
  // owed() of the fixture, which runs another report.
  const auto owed = [](const Ask &ask) { return starting({"||Total"}, linesOf(66, ask)); };
  EXPECT_EQ(owed([](RcVc &spec) { spec.RepVariant = 1, spec.SelDate1 = D(2005, 3, 1); }), owed({}));
}

TEST_F(SalesReports, ShowTheVatThatWasPosted) {
  // In this report Opt2 and Opt3 do not choose by approval as they do in the journal of invoices:
  // the 80.00 of invoice 5 is not in the sums.
  const Lines lines = journal(94, [](RcVc &spec) { spec.Opt2 = 1, spec.Opt3 = 0; });
  // Code 1 has 1280 - 100 = 1180.00, and its VAT is 320 - 25 = 295.00, the same as on 2610, where
  // it is a credit and so negative.
  EXPECT_THAT(Lines(lines.end() - 5, lines.end()),
              ElementsAre("1||1180.00|25.00|295.00|", "2||50.00|12.00|6.00|", "0||400.00|0.00|0.00|",
                          "Total||1630.00||301.00|", "With VAT||||1931.00|"));
  EXPECT_EQ(AccountSums({"2610"}).between(D(2005, 3, 1), D(2005, 3, 31)).net(), -295);
  EXPECT_THAT(lines, testing::Contains("||Total|USD|250.00|"));
}

} // namespace
