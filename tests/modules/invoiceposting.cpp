// What invoices post to the ledger. All figures are worked out by hand.
#include "blocks/CompanyBlock.h"
#include "ledger/books/balances.h"
#include "messages/Ledger.h"
#include "messages/Posting.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "modules/selling.h"
#include "registers/CustCatVc.h"
#include "registers/ObjectVc.h"
#include "registers/ShipVc.h"
#include "registers/UserVc.h"
#include "values/Country.h"
#include "values/PostedCost.h"
#include "values/SalesKind.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class InvoicePostings : public Selling {
protected:
  static void postCostBy(std::int16_t mode) {
    Change<ItemGroupVc>("GOODS", [mode](auto &group) { group.CostMode = mode, group.CostPct = 60; });
  }
  static Record<InvoiceVc> withVatIncluded(Record<InvoiceVc> invoice) {
    invoice->InclVAT = 1;
    return invoice;
  }
};

TEST_F(InvoicePostings, JoinRowsThatAreAlike) {
  Put(ObjectVc{.Code = "NORTH"});
  Put(UserVc{.UserCode = "EVA", .Objects = "EVA"});
  Put(CustCatVc{.Code = "GROUP", .ARAcc = "1520"});
  Change<ItemVc>("B", [](auto &item) { item.Objects = "TOOLS"; });
  Change<SalesAccBlock>([](auto &settings) { settings.ARObjects = 1; });
  auto invoice = invoiceOf({sold("A", 2, 100), sold("B", 1, 40), sold("WORK", 3, 20), sold("WORK", 1, 8),
                            with(sold("WORK", 1, 999), &Row::RowKind, 2)});
  invoice->Objects = "NORTH", invoice->SalesMan = "EVA", invoice->CustCat = "GROUP";
  invoice->FrPrice = 50, invoice->FrAcc = "3020", invoice->FrVATCode = "2";
  invoice = stored(invoice);
  EXPECT_THAT(ledger(invoice), ElementsAre("1520/NORTH debit 441.00", "3010/EVA,NORTH credit 268.00",
                                           "3010/EVA,NORTH,TOOLS credit 40.00", "3020/NORTH credit 50.00",
                                           "2610 credit 77.00", "2620 credit 6.00"));
  EXPECT_EQ(Find<TransactionVc>(SourceType::invoice, 1).rows()[1].Qty, 6);

  EXPECT_THAT(ledger(stored(creditNoteOf(1, {sold("WORK", 1, 20)}))), Contains("1520/NORTH credit 25.00"))
      << "the account and the objects of its invoice";

  invoice = invoiceOf({sold("WORK", 1, 20)});
  invoice->Objects = "NOWHERE";
  EXPECT_EQ(refusalOf(invoice), msg::UnknownObjects);
}

// When an invoice is paid and credited, each account must be back at zero, also when settings were changed in between.
TEST_F(InvoicePostings, LeaveNothingBehindOnceTheyArePaidOrCredited) {
  Put(ObjectVc{.Code = "NORTH"});
  Change<SalesAccBlock>([](auto &settings) { settings.ARObjects = 1, settings.DiscVATAcc = "2610"; });
  const auto paid = [](std::int32_t invoice, const m4val &amount, const m4val &discount) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->OKFlag = 1, receipt->TransDate = D(2005, 3, 10);
    ReceiptVc::Row row{.RowKind = 1, .InvNr = invoice, .PaidDate = D(2005, 3, 10), .CustCode = "ACME"};
    for (const auto &[kind, sum] : {std::pair(ReceiptRow::payment, amount), {ReceiptRow::discount, discount}}) {
      row.RowKind = kind, row.RecVal = sum;
      AddRow(*receipt, row);
    }
    SumRows(*receipt);
    EXPECT_EQ(InsertRecord(receipt), 0);
  };
  const auto inTheNorth = [](Record<InvoiceVc> invoice) {
    invoice->Objects = "NORTH";
    stored(invoice);
  };
  const Row one = sold("WORK", 1, 1000), other = sold("WORK", 1, 1000, "2");
  inTheNorth(invoiceOf({one, other}));
  paid(1, 2310, 60);
  Change<SalesAccBlock>([](auto &settings) { settings.ARObjects = 0; });
  inTheNorth(creditNoteOf(1, {one}));
  paid(1, -2310, -60);
  inTheNorth(creditNoteOf(1, {other}));
  std::map<std::string, m4val> left;
  for (auto &transaction : Walk<TransactionVc>())
    for (const auto &row : transaction.rows())
      left[row.Account.str() + "/" + row.Objects.str()] += row.Debit - row.Credit;
  for (const auto &[account, sum] : left) EXPECT_EQ(sum + 0, 0) << account;
}

TEST_F(InvoicePostings, AgreeWithTheInvoiceWhateverWasRounded) {
  // Each row has 2.00 of VAT, all three together 6.01.
  const std::vector rows(3, sold("WORK", 1, "10.01"_m));
  EXPECT_THAT(ledger(stored(withVatIncluded(invoiceOf(rows)))),
              ElementsAre("1510 debit 30.03", "3010 credit 24.02", "2610 credit 6.01"));

  // VAT of 7.51 becomes 8, and the total of 38.03 becomes 38.
  RememberedSettings<RoundOffBlock>() = {.TotalRounding = 0, .VATRounding = 0};
  EXPECT_THAT(ledger(stored(invoiceOf(rows))),
              ElementsAre("1510 debit 38.00", "3010 credit 30.03", "2610 credit 8.00", "3740 debit 0.03"));
}

TEST_F(InvoicePostings, MayShowSalesWithTheirVat) {
  Change<SalesAccBlock>([](auto &settings) { settings.GrossSales = 1, settings.VATCorrAcc = "3990"; });
  EXPECT_THAT(ledger(stored(withVatIncluded(invoiceOf({sold("WORK", 1, 125)})))),
              ElementsAre("1510 debit 125.00", "3010 credit 125.00", "3990 debit 25.00", "2610 credit 25.00"));
  EXPECT_THAT(ledger(stored(invoiceOf({sold("WORK", 1, 100)}))),
              ElementsAre("1510 debit 125.00", "3010 credit 100.00", "2610 credit 25.00"));
  for (const char *place : {"SHOP", "SITE"}) Put(ObjectVc{.Code = place});
  auto inShop = sold("WORK", 1, 100), onSite = sold("WORK", 1, 200);
  inShop.Objects = "SHOP", onSite.Objects = "SITE";
  EXPECT_THAT(ledger(stored(invoiceOf({inShop, onSite}))), ElementsAre("1510 debit 375.00", "3010/SHOP credit 100.00",
                                                                       "3010/SITE credit 200.00", "2610 credit 75.00"));
  Books::addAccount("2420");
  EXPECT_THAT(
      ledger(stored(invoiceOf({{.RowKind = SalesRow::downPayment, .Sum = 100, .SalesAcc = "2420", .VATCode = "1"}}))),
      ElementsAre("1510 debit 125.00", "2420 credit 100.00", "2610 credit 25.00"));
}

// Down payments are deducted to the last cent, at whatever exchange rate. When the invoices are posted again, the rows
// are the same.
TEST_F(InvoicePostings, LeaveNothingOfWhatWasPaidDown) {
  for (const char *account : {"2420", "3960", "7960"}) Books::addAccount(account);
  Change<SalesAccBlock>([](auto &settings) { settings.GainAcc = "3960", settings.LossAcc = "7960"; });
  const auto invoice = [](int day, const m4val &rate, const m4val &paidDown) {
    const Row row{.RowKind = SalesRow::downPayment, .Sum = paidDown, .SalesAcc = "2420", .VATCode = "1"};
    const Row work = sold("WORK", 1, "10.01"_m); // VAT rounded in each row differs from VAT rounded once
    auto invoice = withVatIncluded(invoiceOf({row, work, work, work}));
    invoice->OrderNr = 7, invoice->CurncyCode = "USD", invoice->ExchRate = rate;
    invoice->InvDate = invoice->TransDate = D(2005, 3, day);
    return ledger(stored(invoice));
  };
  EXPECT_THAT(invoice(1, "1234.56"_m, "10.03"_m), Contains("2420 USD -8.02 credit 99.01"));
  EXPECT_THAT(invoice(3, 1300, 20), Contains("2420 USD -16.00 credit 208.00"));
  EXPECT_THAT(invoice(4, 1250, "-30.03"_m), Contains("2420 USD 24.02 debit 307.01"));
  for (auto &posted : Walk<InvoiceVc>())
    EXPECT_EQ(RowsAsText(PostingOf(*posted).transaction()), ledger(posted)) << posted->SerNr;
}

// There are two down payments on order 8, and the first one is credited. The credit note refers only to its invoice,
// not to the order. The last invoice must deduct the second one, at the rate of the second one.
TEST_F(InvoicePostings, KnowWhichDownPaymentWasCredited) {
  for (const char *account : {"2420", "3960", "7960"}) Books::addAccount(account);
  Change<SalesAccBlock>([](auto &settings) { settings.GainAcc = "3960", settings.LossAcc = "7960"; });
  const Row paid{.RowKind = SalesRow::downPayment, .Sum = 100, .SalesAcc = "2420", .VATCode = "0"};
  const auto book = [](Record<InvoiceVc> invoice, int order, int day, int rate) {
    invoice->OrderNr = order, invoice->CurncyCode = "USD", invoice->ExchRate = rate;
    invoice->InvDate = invoice->TransDate = D(2005, 3, day);
    return stored(invoice)->SerNr;
  };
  const std::int32_t first = book(invoiceOf({paid}), 8, 1, 1200);
  book(invoiceOf({paid}), 8, 2, 1300);
  book(creditNoteOf(first, {paid}), -1, 3, 1200);
  book(invoiceOf({with(paid, &Row::Sum, -100), sold("WORK", 2, 100, "0")}), 8, 4, 1250);
  EXPECT_EQ(AccountSums({.account = "2420"}).upTo(D(2005, 3, 31)).net() + 0, 0);
}

TEST_F(InvoicePostings, HaveNoVatAbroad) {
  for (auto invoice : {invoiceOf({sold("WORK", 1, 100), sold("WORK", 1, 50, "2")}),
                       withVatIncluded(invoiceOf({sold("WORK", 1, 125), sold("WORK", 1, 56, "2")}))}) {
    invoice->SalesKind = SalesKind::eu;
    EXPECT_THAT(ledger(stored(invoice)), ElementsAre("1510 debit 150.00", "3108 credit 100.00", "3108 credit 50.00"));
  }
  EXPECT_EQ(StatisticsOfCustomer("ACME", D(2005, 3, 1), D(2005, 3, 1)).sales, 300);
}

TEST_F(InvoicePostings, TakeTheCostThatTheGroupChooses) {
  receive("A", 4, 20);
  receive("A", 10, 26);
  receive("B", 10, 5);
  Change<ItemVc>("A", [](auto &item) { item.ExtraCost = 2, item.Price = 48; });
  const Row three = with(sold("A", 3, 100), &Row::RowCost, "33.333"_m);
  const struct {
    std::int16_t mode;
    std::vector<Row> rows;
    std::string cost;
  } cases[] = {
      {PostedCost::stockValue, {three, three}, "132.00"},               // 4 at 20, 2 at 26
      {PostedCost::stockValue, {sold("KIT", 2, 100)}, "114.00"},        // 4 at 26, 2 at 5
      {PostedCost::costPrice, {three}, "96.00"},                        // 30 + 2 each
      {PostedCost::costPrice, {sold("KIT", 1, 100)}, "71.00"},          // 2 at 32, 1 at 7
      {PostedCost::percentageOfBasePrice, {three}, "90.00"},            // 60 percent of 48 + 2
      {PostedCost::percentageOfBasePrice, {sold("B", 2, 10)}, "12.00"}, // B has no price, so 60 percent of the row's
      {PostedCost::costOfTheRow, {three}, "100.00"},
      {PostedCost::costOfTheRow, {with(three, &Row::PriceUnit, 10)}, "100.00"}, // PriceUnit is for prices only
  };
  for (const auto &[mode, rows, cost] : cases) {
    postCostBy(mode);
    EXPECT_THAT(ledger(stored(invoiceOf(rows))), testing::IsSupersetOf({"4010 debit " + cost, "1460 credit " + cost}));
  }
  Change<ItemGroupVc>("GOODS", [](auto &group) { group.CostAcc = "6070"; });
  Change<PostingBlock>([](auto &posted) { posted.PostGoodsIn = 1; });
  EXPECT_THAT(ledger(stored(invoiceOf({three}))), Contains("6070 debit 100.00"));
}

TEST_F(InvoicePostings, TakeGoodsWithoutAGroupFromTheStockThatTheyWerePostedTo) {
  Change<ItemVc>("A", [](auto &item) { item.Group.clear(); });
  receive("A", 2, 20);
  EXPECT_THAT(ledger(stored(invoiceOf({sold("A", 1, 100, "0")}))),
              ElementsAre("1510 debit 100.00", "3010 credit 100.00"));
  Change<PostingBlock>([](auto &posted) { posted.PostGoodsIn = 1; });
  EXPECT_THAT(ledger(stored(invoiceOf({sold("A", 1, 100)}))), Contains("1460 credit 20.00"));
}

TEST_F(InvoicePostings, GiveGoodsThatComeBackTheirValue) {
  postCostBy(PostedCost::stockValue);
  receive("A", 1, 20);
  receive("A", 1, 26);
  stored(invoiceOf({sold("A", 2, 100)}));
  EXPECT_THAT(ledger(stored(creditNoteOf(1, {sold("A", 1, 100)}))), Contains("1460 debit 26.00")) << "it was sold out";
  EXPECT_THAT(ledger(stored(invoiceOf({sold("A", -1, 100)}))), Contains("1460 debit 20.00"));
}

TEST_F(InvoicePostings, TakeBackWhatShipmentsHavePosted) {
  postCostBy(PostedCost::costPrice);
  Change<PostingBlock>([](auto &posting) { posting.CostAtShipment = 1; });
  for (const int unitCost : {20, 25}) {
    Record<ShipVc> shipment;
    shipment->SerNr = unitCost, shipment->OrderNr = 7, shipment->OKFlag = 1;
    AddRow(*shipment, {.ItemCode = "A", .Qty = 2, .UnitCost = unitCost});
    StoreRecord(shipment);
  }
  auto invoice = invoiceOf({with(sold("A", 4, 100, "0"), &Row::OrdRow, 0)});
  invoice->OrderNr = 7;
  EXPECT_THAT(ledger(stored(invoice)), ElementsAre("1510 debit 400.00", "3010 credit 400.00"));

  const Row two = sold("A", 2, 100, "0"), one = sold("A", 1, 100, "0");
  EXPECT_THAT(ledger(stored(creditNoteOf(1, {two, one}))),
              ElementsAre("1510 credit 300.00", "3010 debit 300.00", "4010 credit 65.00", "1460 debit 65.00"));
  EXPECT_THAT(ledger(stored(creditNoteOf(1, {two, two, one}))), Contains("1460 debit 150.00"))
      << "more than was shipped: each row has its own cost";
  Change<SalesAccBlock>([](auto &settings) { settings.StockAcc = ""; });
  EXPECT_EQ(refusalOf(creditNoteOf(1, {one})), msg::StockAccountMissing);
}

// In older versions deliveries did not store which invoice had posted their cost (`CostInvoice`), and each invoice
// posted the cost of its own rows. That cost must not be posted again.
TEST_F(InvoicePostings, LeaveOutTheCostThatAnOldInvoiceHasPosted) {
  postCostBy(PostedCost::costPrice);
  Change<PostingBlock>([](auto &posted) { posted.PostGoodsIn = 1; });
  const auto deliver = [](int number, int quantity) {
    Record<ShipVc> shipment;
    shipment->SerNr = number, shipment->OrderNr = 7, shipment->OKFlag = 1, shipment->ShipDate = D(2005, 1, 10);
    AddRow(*shipment, {.OrdRow = 0, .ItemCode = "A", .Qty = quantity, .UnitCost = 20});
    StoreRecord(shipment);
  };
  const auto bill = [this](int quantity) {
    auto invoice = invoiceOf({with(sold("A", quantity, 100, "0"), &Row::OrdRow, 0)});
    invoice->OrderNr = 7;
    return ledger(stored(invoice));
  };
  deliver(1, 3);
  EXPECT_THAT(bill(2), Contains("1460 credit 60.00"));
  auto delivery = Find<ShipVc>(1);
  delivery->CostInvoice = 0;
  StoreRecord(delivery);
  deliver(2, 5);
  EXPECT_THAT(bill(6), Contains("1460 credit 120.00"));
}

TEST_F(InvoicePostings, TellWhichAccountIsMissing) {
  postCostBy(PostedCost::costPrice);
  Change<SalesAccBlock>([](auto &settings) { settings.GrossSales = 1, settings.VATCorrAcc = "3990"; });
  const auto invoice = withVatIncluded(invoiceOf({sold("A", 1, 125)}));
  for (const auto &[number, message] : {std::pair("1510", msg::SalesAccountMissing),
                                        {"3010", msg::SalesAccountMissing},
                                        {"2610", msg::VATAccountMissing},
                                        {"3990", msg::VATCorrectionAccountMissing},
                                        {"3740", msg::RoundingAccountMissing},
                                        {"4010", msg::CostAccountMissing},
                                        {"1460", msg::StockAccountMissing}}) {
    DeleteRecordById(Find<AccountVc>(number));
    EXPECT_EQ(refusalOf(invoice), message) << number;
    Books::addAccount(number);
  }
  Change<AccountVc>("1510", [](auto &account) { account.CurncyCode = "USD"; });
  EXPECT_EQ(refusalOf(invoice), msg::SalesAccountMissing);
  Change<CompanyBlock>([](auto &company) { company.CountryCode = Country::finland; });
  Change<AccountVc>("1510", [](auto &account) { account.CurncyCode = "EUR"; });
  EXPECT_EQ(refusalOf(invoice), 0) << "that is home currency";

  Change<PostingBlock>([](auto &posting) { posting.InvoiceFrom = D(2005, 3, 2); });
  EXPECT_THAT(ledger(stored(invoice)), IsEmpty()) << "nothing is asked of what is not posted";
  EXPECT_EQ(open(2), 125);
}

TEST_F(InvoicePostings, TheSecondPercentageOfAVatCodeHasItsOwnAccount) {
  VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 25, .OutputVATAcc = "2610", .ExtraPrc = 2, .ExtraAcc = "2620"}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  EXPECT_THAT(ledger(stored(invoiceOf({sold("WORK", 1, 100)}))),
              ElementsAre("1510 debit 127.00", "3010 credit 100.00", "2620 credit 2.00", "2610 credit 25.00"));
}

} // namespace
