// The calculated fields of documents. The expected values were worked out by hand.
#include "support/values.h"
#include "app/wiring.h"
#include "blocks/CompanyBlock.h"
#include "blocks/InterestBlock.h"
#include "blocks/PayModesBlock.h"
#include "blocks/ReminderTextBlock.h"
#include "blocks/RoundOffBlock.h"
#include "blocks/VATCodesBlock.h"
#include "documents/papers.h"
#include "documents/values/documents.h"
#include "ledger/money/totals.h"
#include "ledger/records/actions.h"
#include "messages/Payments.h"
#include "messages/Reports.h"
#include "messages/Sales.h"
#include "registers/ContractVc.h"
#include "registers/CustHistVc.h"
#include "registers/CustVc.h"
#include "registers/GoodsInVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PersPayVc.h"
#include "registers/PurchInvVc.h"
#include "registers/QTVc.h"
#include "registers/ReceiptVc.h"
#include "registers/RecipeVc.h"
#include "registers/ShipVc.h"
#include "registers/SuppPayVc.h"
#include "registers/SupplierVc.h"
#include "registers/TimeSheetVc.h"
#include "support/company.h"
#include "values/Country.h"
#include "values/InvoiceKind.h"
#include "values/SalesKind.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Two kinds of tests share this fixture. Some build a document straight from a stored record and
// compare its fields through `expect`. Others store a form, run a whole batch and read the pages
// that reached the test printers. Both rely on the company, clock and settings that the
// constructor puts in place.
class DocumentValues : public testing::Test {
protected:
  DocumentValues() {
    JoinTables();
    // Days overdue and interest are counted up to this date. An invoice due on 21 March is ten
    // days late, one due on 31 March is not late yet.
    screen.machine.setClock(2005, 3, 31);
    // With this order and separator, the period "10.3.2005:31.3.2005" in a later test means 10 to
    // 31 March.
    formats.dateOrder = 1, formats.dateSeparator = ".";
    StoreRows(VATCodesBlock::number, std::vector<VATCodesBlock>{{.VATCode = "1", .NetPrc = 25, .GrossPrc = Blank}});
    RememberedSettings<RoundOffBlock>() = {.TotalRounding = 2, .VATRounding = 2};
    // Ten per cent a year over 365 days: 3650 that is 20 days late costs 3650 * 0.10 * 20 / 365 =
    // 20.00. The amounts in the tests are chosen so that such sums are easy to check.
    RememberedSettings<InterestBlock>().InterestPrc = 10;
    RememberedSettings<ReminderTextBlock>() = {.Level1Text1 = "First", .Level2Text1 = "Second", .Level3Text1 = "Third"};
    keep(CustVc{.Code = "ACME", .RemindFlag = 1});
  }
  // Runs after the body of each test, so a message that a test did not expect makes it fail. A
  // test that does expect messages has to take them out of `shownMessages` itself, mostly with
  // `std::exchange`.
  ~DocumentValues() { EXPECT_THAT(shownMessages, IsEmpty()); }

  // Gives the record back after storing it, so that a test can go on with its fields or its `id`.
  template <class T> static Record<T> keep(const T &fields) {
    Record<T> record(fields);
    StoreRecord(record);
    return record;
  }
  template <class T> static Record<T> keep(const T &fields, std::initializer_list<typename T::Row> rows) {
    Record<T> record(fields);
    for (const auto &row : rows) AddRow(*record, row);
    StoreRecord(record);
    return record;
  }

  // Stores an invoice with its entry in the customer's history. `open` is what is still to be paid.
  static void bill(InvoiceVc invoice, const m4val &open) {
    // These fields are overwritten whatever the caller has set. A `ReminderNr` of -1 stands for an
    // invoice without reminders; the first one that counts makes it 1.
    invoice.CustCode = "ACME", invoice.TransDate = invoice.InvDate, invoice.OKFlag = 1, invoice.ReminderNr = -1;
    keep(invoice);
    keep(CustHistVc{.DocNr = invoice.SerNr, .IVNr = invoice.SerNr, .TransDate = invoice.InvDate, .CustCode = "ACME"});
    // A paid invoice gets no open entry at all. `open` is not checked against `Total` or against
    // receipts, so the caller has to choose amounts that fit together.
    if (!open.isZero())
      keep(OpenInvVc{.InvNr = invoice.SerNr,
                     .OpenVal = open,
                     .DueDate = invoice.PayDate,
                     .CustCode = "ACME",
                     .InvType = invoice.InvType,
                     .CurncyCode = invoice.CurncyCode});
  }

  // Every line of a value ends with ";", which keeps two cases apart: "" is a field without any
  // lines, while ";" is one line that is empty. Rows count as lines too, so "500;;;" has a text in
  // the first of three rows.
  static void expect(const DocValues &document, std::initializer_list<std::pair<int, const char *>> fields) {
    const std::vector<DocLine> rows = OneLineEach(document.rowCount);
    for (const auto &[code, expected] : fields) {
      std::string lines;
      const DocValue value = DocFieldValue(document, code, "3", {.lines = rows});
      for (const std::string &line : value.lines()) lines += line + ";";
      EXPECT_EQ(lines, expected) << "field " << code;
    }
  }

  // Has to stay above `screen`, which refers to a part of it: members are initialized in the order
  // of their declaration.
  Company company;
  TestDesktop &screen = company.screen;
};

TEST_F(DocumentValues, OfAnInvoice) {
  keep(ItemVc{.Code = "NAIL", .Unit = "pcs", .Weight = "0.01"_m, .Volume = 2});
  // This delivery and the invoice below both have -1 for "no order". That must not join them: the
  // address in field 3 has to be the invoice's own, "The yard".
  keep(ShipVc{.SerNr = 9, .OrderNr = -1, .Addr0 = "Somebody else"});
  keep(PayTermsVc{.TermCode = "30", .Name = "30 days"});
  StoreRows(PayModesBlock::number, std::vector<PayModesBlock>{{.PMCode = "C", .PMText = "Cash"}});
  // The price of 150 is for 100 pieces, so 500 pieces cost 750, and 675 after the rebate of 10%.
  // The prepayment of 75 leaves 600, and 25% VAT makes it 750. The cash discount of 2% is taken
  // from that: 15.00, leaving 735.00.
  auto invoice = keep(
      InvoiceVc{.SerNr = 1, .PayDeal = "C", .OrderNr = -1, .CashDiscPrc = 2, .InvType = 1, .ShipAddr0 = "The yard"},
      {{.RowKind = 1, .ArtCode = "NAIL", .Quant = 500, .Price = 150, .Sum = 675, .vRebate = 10, .PriceUnit = 100},
       {.RowKind = 2, .Quant = 7, .Spec = "A text"},
       {.RowKind = 5, .Sum = -75, .Spec = "Paid before"}});
  SumTotals(*invoice);
  expect(*InvoiceDocument(DocType::invoice, *invoice), {{13, "500;;;"},
                                                        {14, ";A text;Paid before;"},
                                                        {17, "-10%;;;"},
                                                        {18, "675.00;;-75.00;"},
                                                        {20, "pcs;;;"},
                                                        {24, "843.75;;;"},
                                                        {348, "1.50;;;"},
                                                        {393, "1.35;;;"},
                                                        {281, "75.00;"},
                                                        {280, "3;"},
                                                        {96, "1000.00;"},
                                                        {97, "5.00;"},
                                                        {313, "735.00;"},
                                                        {314, "15.00;"},
                                                        {374, "750;"},
                                                        {3, "The yard;"},
                                                        {81, "Cash;"},
                                                        {180, ""},
                                                        {110, ""}});

  // Now the same 600 already contains the VAT: 600 / 1.25 = 480 net and 120 VAT. The first row
  // goes the same way, from 675 to 540 in field 25.
  invoice->InclVAT = 1;
  SumTotals(*invoice);
  expect(*InvoiceDocument(DocType::invoice, *invoice),
         {{73, "480.00;"}, {25, "540.00;;;"}, {34, "120.00;"}, {35, "480.00;"}, {36, "600.00;"}, {303, "480.00;"}});

  invoice->SalesKind = SalesKind::eu; // the customer pays the same prices, without VAT
  SumTotals(*invoice);
  // With no VAT left, fields 24 and 25 show the same 540.00. Field 34 must have no lines at all,
  // whereas field 74 keeps one empty line and field 23 an empty line for each row.
  expect(*InvoiceDocument(DocType::invoice, *invoice), {{77, "480.00;"},
                                                        {73, "480.00;"},
                                                        {74, ";"},
                                                        {23, ";;;"},
                                                        {24, "540.00;;;"},
                                                        {25, "540.00;;;"},
                                                        {34, ""},
                                                        {303, "480.00;"}});
}

// If one customer pays for another, the invoice names both. The other one is the customer of the order. Invoices of
// contracts and projects have no order, so they keep him in `AltCustCode`.
TEST_F(DocumentValues, WhoPaysForAnotherReadsForWhom) {
  keep(CustVc{.Code = "SCHOOL", .Name = "The school", .Addr1 = "Hill Road"});
  keep(OrderVc{.SerNr = 5, .CustCode = "SCHOOL", .Addr0 = "The school, library"});
  InvoiceVc invoice{.SerNr = 1, .Addr0 = "The town", .OrderNr = -1, .AltCustCode = "SCHOOL"};
  // Captures the invoice by reference, so each call stores it as it stands then, with the changes
  // made since the last call.
  const auto of = [&] { return keep(invoice); };
  expect(*InvoiceDocument(DocType::invoice, *of()),
         {{2, "The town;"}, {5, "The school;Hill Road;"}, {292, "SCHOOL;"}, {293, "The school;"}});
  // One delivery address line is enough to replace the customer's own address: "Hill Road"
  // disappears. The name still comes from the customer, because `ShipAddr0` is empty.
  invoice.ShipAddr1 = "Gate 4";
  expect(*InvoiceDocument(DocType::invoice, *of()), {{5, "The school;Gate 4;"}});
  // The order and the invoice now have the same first address line, and it must be printed once,
  // not twice.
  invoice.OrderNr = 5, invoice.ShipAddr0 = "The school, library";
  expect(*InvoiceDocument(DocType::invoice, *of()), {{5, "The school, library;Gate 4;"}});
}

// The order is for five packs of 100 screws. If it said "5 pcs", the supplier would send five screws.
TEST_F(DocumentValues, APurchaseOrderSpeaksOfWhatIsInThePacks) {
  keep(ItemVc{.Code = "SCREW", .Unit = "pcs"});
  // In the first row 123.45 is the price of a pack, so a screw costs 123.45 / 100 = 1.2345. In the
  // second, 80 is the price for ten: field 15 keeps 80.00 and field 348 shows 8.00 for one. The
  // third has a price with five decimals, which must not be rounded, as 4000 * 0.77625 = 3105.
  const auto order = keep(POVc{.SerNr = 1}, {{.RowKind = 1,
                                              .ItemCode = "SCREW",
                                              .Qty = 500,
                                              .Price = "123.45"_m,
                                              .Sum = "617.25"_m,
                                              .StockQty = 5,
                                              .UnitFactor = 100},
                                             {.RowKind = 1, .Qty = 3, .Price = 80, .StockQty = 3, .PriceUnit = 10},
                                             {.RowKind = 1, .Qty = 4000, .Price = "0.77625"_m, .Sum = 3105}});
  expect(*PurchaseOrderDocument(*order), {{13, "500;3;4000;"},
                                          {15, "1.2345;80.00;0.77625;"},
                                          {20, "pcs;;;"},
                                          {151, "500;3;4000;"},
                                          {348, "1.2345;8.00;0.77625;"}});
}

// A plank costs 240 / 10 = 24. Five of them with 25% VAT make 150.00, while field 383 has the
// price for ten with VAT, 300.00. Against a cost of 16 the price is 50% higher; taking 240 as the
// price of one plank would give +1400%.
TEST_F(DocumentValues, APriceForTenIsComparedWithTen) {
  keep(ItemVc{.Code = "PLANK", .Price = 240, .PriceQty = 10});
  keep(OrderVc{.SerNr = 5}, {{.RowKind = 1, .ArtCode = "PLANK", .Price = 240, .VATCode = "1", .PriceUnit = 10}});
  // `OrdRow` counts from 0 and leads to the row of the order that has the price, since the
  // delivery row has none.
  const auto shipment = keep(ShipVc{.SerNr = 1, .OrderNr = 5}, {{.OrdRow = 0, .ItemCode = "PLANK", .Qty = 5}});
  expect(*DeliveryDocument(DocType::deliveryNote, *shipment), {{15, "240.00;"}, {383, "300.00;"}, {384, "150.00;"}});
  const auto receipt = keep(GoodsInVc{.SerNr = 1}, {{.ItemCode = "PLANK", .Qty = 5, .UnitCost = 16}});
  expect(*GoodsReceiptDocument(*receipt), {{372, "+50%;"}});
}

TEST_F(DocumentValues, SomeCodesMeanAnotherFieldOnQuotationsAndContracts) {
  keep(ItemVc{.Code = "NAIL", .Weight = 3, .Volume = 2});
  const auto quotation = keep(QTVc{.SerNr = 1}, {{.RowKind = 1, .ArtCode = "NAIL", .Quant = 10}});
  // Here field 96 is the weight, 10 * 3, and field 97 the volume, 10 * 2. On invoices and
  // deliveries it is the other way round.
  expect(*QuotationDocument(*quotation), {{30, "30.00;"}, {29, "20.00;"}, {96, "30.00;"}, {97, "20.00;"}});
  // The cost of the row must come out as 7.00, not divided by the `PriceUnit` of 100.
  const auto contract = keep(ContractVc{.SerNr = 1}, {{.RowKind = 1, .RowCost = 7, .Recipe = "KIT", .PriceUnit = 100}});
  expect(*ContractDocument(*contract), {{186, "7.00;"}, {347, "KIT;"}});
}

TEST_F(DocumentValues, ADeliveryHasThePricesOfItsOrderAndTheComponentsOfKits) {
  keep(ItemVc{.Code = "KIT", .ItemType = 2, .Recipe = "KIT"});
  keep(ItemVc{.Code = "PEG", .ItemType = 1, .Weight = "0.5"_m});
  keep(RecipeVc{.Code = "KIT"}, {{.ItemCode = "PEG", .UseQty = 3}});
  keep(OrderVc{.SerNr = 5, .Addr0 = "Acme", .Addr1 = "High Street"},
       {{.RowKind = 1, .ArtCode = "KIT", .Quant = 10, .Price = 100, .vRebate = 10}});
  // Four of ten kits are delivered, so 6 remain in field 46 and 4 * 3 = 12 pegs are listed below
  // the kit. The four kits cost 4 * 100 less 10%, which is 360.00, or 450.00 with VAT. The
  // postcode and town in fields 117 and 115 are split from `Addr2`.
  const auto shipment =
      keep(ShipVc{.SerNr = 1, .OrderNr = 5, .Addr2 = "123 45 Town", .TotWeight = 6, .TotVolume = 1, .OrdAddrFlag = 1},
           {{.OrdRow = 0, .ItemCode = "KIT", .ToShipQty = 10, .Qty = 4, .Recipe = "KIT"}});
  expect(*DeliveryDocument(DocType::deliveryNote, *shipment), {{8, "KIT;\x95 PEG;"},
                                                               {44, ";12;"},
                                                               {46, "6;;"},
                                                               {49, "360.00;;"},
                                                               {50, "Acme;High Street;"},
                                                               {384, "450.00;;"},
                                                               {77, "450.00;"},
                                                               {119, "6.00;"},
                                                               {96, "1.00;"},
                                                               {97, "6.00;"},
                                                               {115, "Town;"},
                                                               {117, "123 45;"},
                                                               {298, "High Street;"}});
  // The copy does not list the components. Field 44 therefore has the 4 kits themselves, where the
  // note leaves the kit's line empty and counts the pegs.
  expect(*DeliveryDocument(DocType::deliveryCopy, *shipment), {{8, "KIT;"}, {44, "4;"}});
}

// The two registers mark such rows differently: payments with `Excluded`, time sheets with
// `RemoveFlag`.
TEST_F(DocumentValues, WhatWasStruckOutIsOnNoPaper) {
  const auto payment = keep(PersPayVc{.SerNr = 1}, {{.RowKind = 1, .PersonName = "Ann", .Sum = 50},
                                                    {.RowKind = 1, .Excluded = 1, .PersonName = "Bo", .Sum = 7}});
  expect(*PersonPaymentDocument(*payment), {{160, "Ann;"}});
  const auto sheet =
      keep(TimeSheetVc{.SerNr = 1}, {{.EMCode = "ANN", .ArtCode = "ADVICE", .RowKind = 1},
                                     {.EMCode = "BO", .ArtCode = "DESIGN", .RowKind = 1, .RemoveFlag = 1}});
  expect(*TimeSheetDocument(*sheet), {{8, "ADVICE;"}});
}

TEST_F(DocumentValues, EachPayeeGetsAPaperWithWhatIsPaidAndOnlyOnce) {
  PrintAllOn(FormWith("PAY", {208, 77, 323, 322, 999}));
  for (const char *name : {"ONE", "TWO"}) keep(SupplierVc{.Code = name, .Name = name});
  keep(PurchInvVc{.SerNr = 1, .InvoiceNr = "A1", .VECode = "ONE"});
  // ONE sent this invoice, but TWO is paid for it, so the row belongs on TWO's paper.
  keep(PurchInvVc{.SerNr = 2, .InvoiceNr = "A2", .VECode = "ONE", .PayToCode = "TWO"});
  // ONE gets 98 + 50 = 148.00. The row of kind 5 and the excluded row appear neither in the total
  // nor as lines. The last row has no invoice to tell who is paid, so it names the supplier
  // itself.
  const Recid id =
      keep(SuppPayVc{.SerNr = 1, .ApprovedFlag = 1}, {{.RowKind = 1, .InvSerNr = 1, .Sum = 98},
                                                      {.RowKind = 5, .InvSerNr = 1, .Sum = 2},
                                                      {.RowKind = 1, .InvSerNr = 2, .Sum = -30},
                                                      {.RowKind = 1, .Excluded = 1, .InvSerNr = 1, .Sum = 7},
                                                      {.RowKind = 1, .InvSerNr = -1, .Sum = 50, .VECode = "ONE"}})
          .id;
  const std::vector<Texts> papers = {{"ONE|148.00|A1|98.00", "50.00"}, {"TWO|Nothing to pay|A2|-30.00"}};
  // An approved payment without rows. It must not add a paper to any of the runs below.
  keep(SuppPayVc{.SerNr = 2, .ApprovedFlag = 1});
  screen.printers.toFile = true;
  RunBatch(DocType::paymentAdvice, ""); // an advice does not mark the payment as sent
  EXPECT_EQ(screen.printers.jobs.size(), 1u);
  EXPECT_EQ(TakePages(screen).size(), 2u);
  // A cancelled run must leave the payment unsent, or it would be missing from the next one.
  screen.printers.cancel = true;
  RunBatch(DocType::supplierPayment, "");
  EXPECT_FALSE(Find<SuppPayVc>(1)->SentFlag);

  screen.printers.cancel = false;
  RememberedSettings<CompanyBlock>().CountryCode = Country::norway;
  keep(SuppPayVc{.SerNr = 3, .ApprovedFlag = 1}, {{.RowKind = 1, .InvSerNr = -1, .Sum = 5, .VECode = "ONE"}});
  RunBatch(DocType::supplierPayment, "");
  EXPECT_THAT(std::exchange(shownMessages, {}), ElementsAre(ShownMessage{msg::CountsAsSent}));
  // Payment 3 has done its part. If it stayed, the reprint at the end would also contain its page.
  DeleteRecordById(Find<SuppPayVc>(3));
  RunBatch(DocType::supplierPayment, "");
  EXPECT_THAT(std::exchange(shownMessages, {}), ElementsAre(ShownMessage{msg::NothingFound}));
  RunRecordAction(RecordActions::printSupplierPayment, SuppPayVc::number, id);
  EXPECT_THAT(std::exchange(shownMessages, {}), ElementsAre(ShownMessage{msg::PaymentWasSent}));
  // Pages have not been taken since the cancelled run, whose jobs `TakePages` drops. So this
  // covers three attempts: the first printed two papers for payment 1 and one for payment 3, and
  // the other two must have printed nothing.
  EXPECT_EQ(TakePages(screen).size(), papers.size() + 1);
  // With `Opt2` set, payments that were already sent are printed again, without a message.
  RunBatch(DocType::supplierPayment, "", [](RcVc &spec) { spec.Opt2 = 1; });
  EXPECT_THAT(shownMessages, IsEmpty());
  EXPECT_EQ(TakePages(screen), papers);
}

TEST_F(DocumentValues, AReminderCountsWhenItHasBeenPrinted) {
  PrintAllOn(FormWith("REM", {153, 219, 216, 226}));
  bill({.SerNr = 1, .PayDate = D(2005, 3, 21), .InvType = 1}, 100);
  bill({.SerNr = 2, .PayDate = D(2005, 3, 30), .InvType = 1}, 100);
  bill({.SerNr = 3, .PayDate = D(2005, 3, 31), .InvType = 1}, 100);
  // The credit note has been due longest but must never appear as a reminder. It only causes the
  // message that `remind` removes.
  bill({.SerNr = 4, .PayDate = D(2005, 3, 1), .InvType = 3}, -100);
  // A limit of -1 means no limit. `soFar` chooses by the number of reminders an invoice has had,
  // and 0 also finds those whose `ReminderNr` is still -1.
  const auto remind = [&](int leastDays, int soFar) {
    RunBatch(DocType::reminder, "", [&](RcVc &spec) { spec.Opt2 = 1, spec.SerFrom = leastDays, spec.SerTo = soFar; });
    std::erase(shownMessages, ShownMessage{msg::MoneyToSetOff, "ACME"}); // caused by the credit note
    return TakeFirstLines(screen);
  };
  // That nothing was counted here shows in the next call, where invoice 1 gets reminder 1 with the
  // first text, not reminder 2.
  screen.printers.cancel = true;
  EXPECT_THAT(remind(-1, -1), IsEmpty());
  screen.printers.cancel = false;
  EXPECT_THAT(remind(10, -1), ElementsAre("1|1|First|-10"));
  EXPECT_THAT(remind(-1, 0), ElementsAre("2|1|First|-1"));
  EXPECT_THAT(remind(-1, 1), ElementsAre("1|2|Second|-10", "2|2|Second|-1"));
  EXPECT_THAT(remind(10, -1), ElementsAre("1|3|Third|-10"));
  EXPECT_THAT(remind(10, 3), ElementsAre("1|4|Third|-10")) << "there is no fourth text";
  EXPECT_EQ(Find<InvoiceVc>(1)->LastRemDate, D(2005, 3, 31));
}

// The exchange rate has changed between the two invoices. What the customer has paid too much in euros still counts in
// full for his debt in euros.
TEST_F(DocumentValues, AReminderIsNotForWhoHasMoneyHere) {
  PrintAllOn(FormWith("REM", {153}));
  bill({.SerNr = 1, .PayDate = D(2005, 3, 21), .InvType = 1, .ExchRate = 910, .CurncyCode = "EUR"}, 100);
  // Not due before the end of April, so this invoice is never reminded of itself. It matters only
  // for what the customer has to his credit.
  bill({.SerNr = 2, .PayDate = D(2005, 4, 30), .InvType = 1, .ExchRate = 900, .CurncyCode = "EUR"}, 70);
  const struct {
    m4val left; // open amount of invoice 2; negative if he has paid too much
    Texts reminders;
    bool isNamed;
  } cases[] = {{70, {"1"}, false}, {-99, {"1"}, true}, {-100, {}, true}};
  // Rates are for 100 units. The 100 euros owed are worth 910, but 100 euros paid too much at the
  // other rate only 900. Adding those would leave a debt of 10 and a wrong reminder; in euros
  // nothing is left. With -99, one euro is still owed, so he is both reminded and named in the
  // message.
  for (const auto &[left, reminders, isNamed] : cases) {
    auto paid = Find<OpenInvVc>(2);
    paid->OpenVal = left;
    StoreRecord(paid);
    RunBatch(DocType::reminder, "");
    EXPECT_EQ(TakeFirstLines(screen), reminders);
    std::vector<ShownMessage> messages;
    if (isNamed) messages.push_back({msg::MoneyToSetOff, "ACME"});
    EXPECT_EQ(std::exchange(shownMessages, {}), messages);
  }
}

// A customer pays a debt in a foreign currency in that currency, and the reminder fee, too.
TEST_F(DocumentValues, AReminderSaysWhatIsToBePaidInWhichCurrency) {
  keep(ItemVc{.Code = "FEE", .Price = 60});
  RememberedSettings<InterestBlock>().FeeItem = "FEE";
  CompanyBlock company{.CountryCode = Country::sweden};
  StoreBlock(CompanyBlock::number, &company, sizeof company);
  const auto remind = [](const InvoiceVc &invoice, std::initializer_list<std::pair<int, const char *>> fields) {
    // `ReminderDocument` is given only the open entry, so the invoice with its exchange rate has
    // to be in the register first.
    keep(invoice);
    const OpenInvVc open{.InvNr = invoice.SerNr, .OpenVal = 100, .CurncyCode = invoice.CurncyCode};
    expect(*ReminderDocument(open, false), fields);
  };
  remind({.SerNr = 1}, {{429, "60.00;"}, {430, "160.00;"}, {88, "SEK;"}, {390, "160.00;"}});
  // The fee of 60 SEK is 60 / 12 = 5.00 euros at 1200 for 100. The 105.00 to be paid are 105 * 12
  // = 1260.00 in the company's currency.
  remind({.SerNr = 2, .ExchRate = 1200, .CurncyCode = "EUR"},
         {{429, "5.00;"}, {430, "105.00;"}, {88, "EUR;"}, {390, "1260.00 SEK;"}});
}

TEST_F(DocumentValues, AStatementAddsInOneCurrency) {
  PrintAllOn(FormWith("STATE", {229, 219, 234, 231, 73, 254, 244, 248, 251}));
  bill({.SerNr = 1, .PayDate = D(2005, 3, 11), .InvType = 1, .ExchRate = 1000, .CurncyCode = "EUR"}, 365);
  bill({.SerNr = 2, .PayDate = D(2005, 3, 30), .InvType = 1}, 730);
  RunBatch(DocType::customerStatement, "", [](RcVc &spec) { spec.Opt1 = 0, spec.Opt3 = 1; });
  // The 365 euros count as 3 650.00, and with 730.00 they make 4 380.00. Interest is 20.00 + 0.20
  // = 20.20. The totals stand on the first line only, and invoice 2 has no reminder number.
  EXPECT_THAT(TakePages(screen), ElementsAre(ElementsAre("1|1|3 650.00|20.00|4 380.00|3 650.00|20.20|4 380.00|3 650.00",
                                                         "2|730.00|0.20")));
  RunBatch(DocType::customerStatement, "", [](RcVc &spec) { spec.Opt1 = 2, spec.Opt3 = 0, spec.Opt6 = 1; });
  // This choice lowers the total in field 73 to 3 650.00, while field 248 still has the whole 4
  // 380.00. The row itself is now in euros, the totals are not.
  EXPECT_THAT(TakeFirstLines(screen), ElementsAre("1|1|365.00 EUR|2.00 EUR|3 650.00|3 650.00|20.00|4 380.00|3 650.00"));

  auto customer = Find<CustVc>("ACME");
  customer->RemindFlag = 0;
  StoreRecord(customer);
  RunBatch(DocType::customerStatement, "", [](RcVc &spec) { spec.Opt1 = 2, spec.Opt3 = 1; });
  EXPECT_THAT(TakePages(screen), IsEmpty());
  EXPECT_THAT(std::exchange(shownMessages, {}), ElementsAre(ShownMessage{msg::NothingFound}));
  // Of the three runs only the first, with `Opt3` set, printed and counted. The second printed
  // without counting and the third printed nothing.
  EXPECT_EQ(Find<InvoiceVc>(1)->ReminderNr, 1);
}

TEST_F(DocumentValues, AStatementTakesOffWhatIsPaidOnAccount) {
  PrintAllOn(FormWith("STATE", {229, 69, 230, 431, 234, 73, 248}));
  bill({.SerNr = 1, .PayDate = D(2005, 3, 11), .InvType = 1}, 100);
  // The receipt row has -1 instead of an invoice number: money paid on account. It gets a line of
  // its own and lowers the balance from 100 to 20.00.
  keep(ReceiptVc{.SerNr = 9, .TransDate = D(2005, 3, 20)},
       {{.RowKind = 1, .InvNr = -1, .CustCode = "ACME", .RecVal = 80}});
  keep(CustHistVc{.DocNr = 9, .IVNr = -1, .EntryKind = 1, .TransDate = D(2005, 3, 20), .CustCode = "ACME"});
  RunBatch(DocType::customerStatement, "", [](RcVc &spec) { spec.Opt1 = 0; });
  EXPECT_THAT(TakePages(screen), ElementsAre(ElementsAre("1|-20|20|100.00|20.00|20.00", "On account|-80.00")));

  bill({.SerNr = 2, .PayDate = D(2005, 3, 12), .InvType = InvoiceKind::credit}, -30);
  // The page has two lines already, the invoice and the payment on account. The credit note adds a
  // third only when `Opt5` asks for it.
  for (const std::int16_t withCreditNotes : {0, 1}) {
    RunBatch(DocType::customerStatement, "", [=](RcVc &spec) { spec.Opt1 = 0, spec.Opt5 = withCreditNotes; });
    EXPECT_EQ(TakePages(screen).at(0).size(), 2u + withCreditNotes);
  }
}

TEST_F(DocumentValues, AStatementAsksNobodyForMoneyThatHeIsOwed) {
  PrintAllOn(FormWith("STATE", {229, 219, 234, 231, 73}));
  const auto print = [&](std::int16_t choice) {
    RunBatch(DocType::customerStatement, "", [=](RcVc &spec) { spec.Opt1 = choice, spec.Opt3 = spec.Opt5 = 1; });
    shownMessages.clear(); // the message that nothing was found
    const auto pages = TakePages(screen);
    return pages.empty() ? std::vector<std::string>() : pages[0];
  };
  constexpr int all = 0, overdue = 2;
  bill({.SerNr = 1, .PayDate = D(2005, 3, 1), .InvType = 1}, -60);
  for (const int choice : {all, overdue}) EXPECT_THAT(print(choice), IsEmpty()) << "he has paid too much";
  // Now -60 and 60 cancel out. The run prints nothing and must not count a reminder either:
  // invoice 2 still has number 1 on the page that is printed below.
  bill({.SerNr = 2, .PayDate = D(2005, 3, 11), .InvType = 1}, 60);
  EXPECT_THAT(print(overdue), IsEmpty()) << "he owes nothing in all";
  bill({.SerNr = 3, .PayDate = D(2005, 3, 11), .InvType = 1}, 73);
  EXPECT_THAT(print(overdue), ElementsAre("1|-60.00|73.00", "2|1|60.00|0.33", "3|1|73.00|0.40"));
  // The overpaid invoice is part of the total, but being printed does not count as a reminder for
  // it.
  EXPECT_EQ(Find<InvoiceVc>(1)->ReminderNr, -1);
  EXPECT_EQ(Find<InvoiceVc>(3)->ReminderNr, 1);
}

TEST_F(DocumentValues, APaymentStatementCountsEveryPaymentOnce) {
  PrintAllOn(FormWith("STATE", {235, 232, 233, 234, 247, 73}));
  // Dated before the period that is printed, so it appears only in the opening balance of 100.00.
  bill({.SerNr = 1, .InvDate = D(2005, 3, 1), .InvType = 1, .Total = 100}, 0);
  bill({.SerNr = 2, .InvDate = D(2005, 3, 11), .InvType = 1, .Total = 300}, 50);
  bill({.SerNr = 3, .InvDate = D(2005, 3, 12), .InvType = InvoiceKind::cash, .Total = 40}, 0);
  bill({.SerNr = 4, .InvDate = D(2005, 3, 13), .InvType = InvoiceKind::credit, .CredInv = 2, .Total = 50}, 0);
  // Invoice 1 is settled by 98 and a row of kind 5 with 2, which belongs to the payment here. The
  // receipt is worth 98 + 2 + 200 = 300.00 in all.
  keep(ReceiptVc{.SerNr = 9, .TransDate = D(2005, 3, 20)},
       {{.RowKind = 1, .InvNr = 1, .CustCode = "ACME", .RecVal = 98},
        {.RowKind = 5, .InvNr = 1, .CustCode = "ACME", .RecVal = 2},
        {.RowKind = 1, .InvNr = 2, .CustCode = "ACME", .RecVal = 200}});
  // One receipt has an entry for each invoice that it pays. Adding the whole receipt for both
  // entries would count it twice.
  for (const int invoice : {1, 2})
    keep(CustHistVc{.DocNr = 9, .IVNr = invoice, .EntryKind = 1, .TransDate = D(2005, 3, 20), .CustCode = "ACME"});
  const auto print = [&](std::int16_t variant) {
    RunBatch(DocType::paymentStatement, "", [&](RcVc &spec) {
      spec.RepVariant = variant;
      spec.Period2Str = GetPeriodDates("10.3.2005:31.3.2005", spec.sStartDate, spec.sEndDate);
    });
    return TakePages(screen).at(0);
  };
  // The balance runs 100 + 300 = 400, stays there for the cash invoice, which is paid at once,
  // falls to 350 with the credit note and to 50 with the payment. That is also what is open on
  // invoice 2.
  EXPECT_THAT(print(1), ElementsAre("Invoice 2|300.00|400.00|100.00|50.00", "Cash invoice 3|40.00|40.00|400.00",
                                    "Credit note 4|50.00|350.00", "Payment 9|300.00|50.00"));
  // This variant splits the payment by invoice: 350 - 100 = 250, then 250 - 200 = 50. The 98 and
  // the 2 still form one line.
  EXPECT_THAT(print(0), testing::IsSupersetOf({"Payment 9|100.00|250.00", "Payment 9|200.00|50.00"}));
}

} // namespace
