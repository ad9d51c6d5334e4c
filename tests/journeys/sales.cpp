// Sales in a new company, from the invoice to the customer's payment. Each test ends with checks of the ledger, the
// open items, the stock and the statistics. All expected figures are worked out by hand. Each test runs alone, and as
// the client of a server.
#include "database/records/rules.h"
#include "ledger/books/balances.h"
#include "ledger/money/rowsums.h"
#include "ledger/money/terms.h"
#include "ledger/records/actions.h"
#include "ledger/records/newrows.h"
#include "ledger/stock/quantities.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/receipts.h"
#include "modules/sales/statistics.h"
#include "registers/OpenInvVc.h"
#include "registers/OrderVc.h"
#include "registers/PercentRuleVc.h"
#include "support/books.h"
#include "support/journey.h"
#include "windows/needs.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::FieldsAre;
using testing::IsEmpty;

namespace {

const tLongDate day = D(2026, 3, 2);

// The company sells tents, of which it bought 4 at 1790.00 and then 10 at 1850.50, together 25665.00, and guidebooks
// with 6 percent of VAT, which are not kept in stock. The cost prices for its margins are 1800 and 72.
class Sales : public Journey {
protected:
  Sales() {
    makeCompany();
    enter(CustVc{.Code = "BERG", .PayDeal = "D"}); // 30 days, or 2 percent discount within 10 days
    enter(CustVc{.Code = "FJORD", .PayDeal = "30", .CurncyCode = "EUR"});
    enter(ItemVc{.Code = "TENT", .ItemType = ItemKind::stocked, .Group = "GOODS", .CostPrice = 1800});
    enter(ItemVc{.Code = "GUIDE", .SalesAcc = "3003", .Group = "SERV", .CostPrice = 72, .VATCode = "3"});
    buyTents(1, 4, 1790);
    buyTents(2, 10, "1850.50"_m);
  }

  // ---- what the user does ----

  // Starts the program, and calls `does` in it. Afterwards the program has ended, and the test has the company open,
  // with all that the program has stored.
  void user(const std::function<void()> &does) {
    EXPECT_EQ(work({does}), 0);
    EXPECT_THAT(screen.dialogs.errors, IsEmpty());
    formats.decimalSeparator = ".";
  }

  template <class T> static void enter(Record<T> &record) { EXPECT_EQ(InsertRecord(record), 0); }
  template <class T> static void enter(const T &fields) {
    Record<T> record(fields);
    enter(record);
  }

  static void buyTents(int number, int quantity, const m4val &unitCost) {
    auto receipt = NewRecord<GoodsInVc>();
    receipt->SerNr = number, receipt->TransDate = D(2026, 2, number), receipt->OKFlag = 1;
    GoodsInVc::Row row;
    row.ItemCode = "TENT", row.Qty = quantity, row.UnitCost = unitCost;
    AddRow(*receipt, row);
    enter(receipt);
  }

  static Record<InvoiceVc> invoiceTo(std::string_view code, std::string_view otherTerms = {}) {
    const auto customer = Find<CustVc>(code);
    auto invoice = NewRecord<InvoiceVc>();
    invoice->InvDate = invoice->TransDate = day;
    TakeAddressee(*customer, *invoice);
    TakeTerms(*customer, *invoice);
    if (!otherTerms.empty()) invoice->PayDeal = otherTerms;
    ApplyPaymentTerms(*invoice);
    if (invoice->CurncyCode == "EUR") invoice->ExchRate = "1095.37"_m, invoice->InclVAT = 1;
    return invoice;
  }
  static void sell(Record<InvoiceVc> &invoice, int quantity, std::string_view item, const m4val &price,
                   const m4val &discount = Blank) {
    InvoiceVc::Row row;
    InitRegisterRow(row, SalesRow::item);
    row.ArtCode = item, row.Quant = quantity, row.Price = price, row.vRebate = discount;
    row.SalesAcc = GetItemSalesAccount(item, invoice->SalesKind);
    row.VATCode = GetItemVatCode(item, invoice->SalesKind);
    row.RowCost = Find<ItemVc>(item)->CostPrice;
    SetSum(row);
    SetMargin(*invoice, row);
    AddRow(*invoice, row);
  }

  static Record<ReceiptVc> receiptOf(std::initializer_list<std::tuple<std::int16_t, std::int32_t, m4val>> rows) {
    auto receipt = NewRecord<ReceiptVc>();
    receipt->TransDate = DateAddDays(day, 8);
    for (const auto &[kind, invoice, amount] : rows)
      AddRow(*receipt,
             {.RowKind = kind, .InvNr = invoice, .PaidDate = receipt->TransDate, .CustCode = "BERG", .RecVal = amount});
    SumRows(*receipt);
    return receipt;
  }

  // The three ways to approve a document.
  template <class T> static void enterApproved(Record<T> &document) {
    document->OKFlag = 1;
    enter(document);
  }
  template <class T> static void approveLater(Record<T> &document) {
    enter(document);
    document->OKFlag = 1;
    EXPECT_EQ(UpdateRecord(document), 0);
  }
  template <class T> static void approveInList(Record<T> &document, int action) {
    enter(document);
    RunListOperation(action, T::number, {&document.id, 1});
  }

  // Six tents of 3120.00 less 12.5 percent are 16380.00, with 4095.00 of VAT. Seven guidebooks of 145.35 are 1017.45,
  // with 61.05 of VAT. Together that is 21553.50.
  static void sellToBerg() {
    auto invoice = invoiceTo("BERG");
    sell(invoice, 6, "TENT", 3120, "12.5"_m);
    sell(invoice, 7, "GUIDE", "145.35"_m);
    approveLater(invoice);
  }

  // Two tents are EUR 713.98, with 142.80 of VAT in it. Four guidebooks are EUR 56.28, with 3.19 of VAT in it. The
  // exchange rate is 10.9537.
  static void sellToFjord() {
    auto invoice = invoiceTo("FJORD");
    sell(invoice, 2, "TENT", "356.99"_m);
    sell(invoice, 4, "GUIDE", "14.07"_m);
    enterApproved(invoice);
  }

  // ---- the books ----

  static std::string text(const m4val &amount) { return M4ValToText(amount, 2).str(); }

  static std::vector<std::string> posted(std::int16_t source, std::int32_t number) {
    return RowsAsText(*Find<TransactionVc>(source, number));
  }
  static std::vector<std::string> balances() { // credit balances are negative
    std::vector<std::string> lines;
    for (auto &account : Walk<AccountVc>())
      if (const m4val net = AccountSums({account->AccNumber}).upTo(D(2026, 12, 31)).net(); !net.isZero())
        lines.push_back(account->AccNumber.str() + " " + text(net));
    return lines;
  }
  static std::vector<std::string> openItems() { // in the invoice's currency and in home currency
    std::vector<std::string> lines;
    for (auto &open : Walk<OpenInvVc>())
      lines.push_back(std::to_string(open->InvNr) + " " + text(open->OpenVal) + " " + text(open->BaseOpenVal));
    return lines;
  }
  static m4val tentsInStock() { return GetStockLevel("TENT").InStock; }
  // The fields are: sales, invoiced, paid, margin, receivables.
  static CustomerFigures ofCustomer(std::string_view code) { return StatisticsOfCustomer(code, day, day); }
  // The fields are: quantity, sales, margin.
  static ItemFigures ofItem(std::string_view code) { return StatisticsOfItem(code, day, day); }
};
IN_BOTH_WAYS(Sales);

TEST_P(Sales, AnInvoiceWithTwoVatCodesADiscountAndGoods) {
  user(sellToBerg);

  // The tents cost 4 times 1790.00 and 2 times 1850.50.
  EXPECT_THAT(balances(), ElementsAre("1460 14804.00", "1510 21553.50", "2445 -25665.00", "2611 -4095.00",
                                      "2631 -61.05", "3001 -16380.00", "3003 -1017.45", "4010 10861.00"));
  EXPECT_THAT(openItems(), ElementsAre("1001 21553.50 21553.50"));
  EXPECT_EQ(Find<OpenInvVc>(1001)->DueDate, D(2026, 4, 1));
  EXPECT_EQ(Find<OpenInvVc>(1001)->RebDate, D(2026, 3, 12));
  EXPECT_EQ(tentsInStock(), 8);
  EXPECT_THAT(ofItem("TENT"), FieldsAre(6, 16380, 5580));
  EXPECT_THAT(ofItem("GUIDE"), FieldsAre(7, "1017.45"_m, "513.45"_m));
  EXPECT_THAT(ofCustomer("BERG"), FieldsAre("17397.45"_m, "21553.50"_m, 0, "6093.45"_m, "21553.50"_m));
}

TEST_P(Sales, AnInsuranceFollowsWhatIsTypedBelowIt) {
  using Row = OrderVc::Row;
  Record<PercentRuleVc> rule(PercentRuleVc{.Code = "TENTH"});
  AddRow(*rule, {.Percent = 10});
  enter(rule);
  enter(ItemVc{.Code = "INSURE", .PriceRule = "TENTH"});
  Record<OrderVc> order;
  const auto type = [&](int row, auto Row::*column, const auto &value) {
    const Record<OrderVc> before(order);
    order.rows()[row].*column = value;
    FollowTyped(OrderVc::number, order.buffer(), before.buffer(), {.offset = OffsetOf(column), .row = row});
  };
  user([&] {
    order = NewRecord<OrderVc>();
    for (int row = 0; row < 2; row++) AddRow(*order, {.RowKind = SalesRow::item, .Price = Blank, .vRebate = Blank});
    type(0, &Row::ArtCode, "INSURE");
    type(0, &Row::Quant, 1);
    type(1, &Row::ArtCode, "GUIDE");
    type(1, &Row::Quant, 2);
    type(1, &Row::Price, 145);
    EXPECT_EQ(order.rows()[0].Sum, 29);
    type(1, &Row::Quant, 4);
  });
  EXPECT_EQ(order.rows()[0].Sum, 58);
  EXPECT_EQ(order.rows()[0].Margin, 58);
}

TEST_P(Sales, AnInvoiceInEuroWithPricesThatIncludeVat) {
  user(sellToFjord);

  // Each amount is rounded by itself, which leaves a cent.
  EXPECT_THAT(posted(SourceType::invoice, 1001),
              ElementsAre("1510 EUR 770.26 debit 8437.20", "3001 EUR -571.18 credit 6256.53", "4010 debit 3580.00",
                          "1460 credit 3580.00", "3003 EUR -53.09 credit 581.53", "2611 credit 1564.19",
                          "2631 credit 34.94", "3740 credit 0.01"));
  EXPECT_THAT(openItems(), ElementsAre("1001 770.26 8437.20"));
  EXPECT_EQ(tentsInStock(), 12);
  // Statistics take the VAT out of the amount in home currency: 7820.72 less 1564.14.
  EXPECT_THAT(ofItem("TENT"), FieldsAre(2, "6256.58"_m, "2656.58"_m));
  EXPECT_THAT(ofCustomer("FJORD"), FieldsAre("6838.07"_m, "770.26"_m, 0, "2950.16"_m, "8437.20"_m));
}

TEST_P(Sales, ACreditNoteForHalfOfIt) {
  user([] {
    sellToFjord();
    auto creditNote = invoiceTo("FJORD", "CR");
    AddRow(*creditNote, {.RowKind = SalesRow::credited, .OrdRow = 1001});
    sell(creditNote, 1, "TENT", "356.99"_m); // 71.40 are VAT
    sell(creditNote, 2, "GUIDE", "14.07"_m); // 1.59 are VAT
    approveInList(creditNote, RecordActions::approveInvoice);
  });

  EXPECT_THAT(posted(SourceType::invoice, 1002),
              ElementsAre("1510 EUR -385.13 credit 4218.60", "3001 EUR 285.59 debit 3128.27", "4010 credit 1790.00",
                          "1460 debit 1790.00", "3003 EUR 26.55 debit 290.82", "2611 debit 782.09",
                          "2631 debit 17.42"));
  EXPECT_THAT(balances(), ElementsAre("1460 23875.00", "1510 4218.60", "2445 -25665.00", "2611 -782.10", "2631 -17.52",
                                      "3001 -3128.26", "3003 -290.71", "3740 -0.01", "4010 1790.00"));
  EXPECT_THAT(openItems(), ElementsAre("1001 385.13 4218.60"));
  EXPECT_EQ(tentsInStock(), 13);
  EXPECT_THAT(ofItem("TENT"), FieldsAre(1, "3128.29"_m, "1328.29"_m));
  EXPECT_THAT(ofCustomer("FJORD"), FieldsAre("3418.98"_m, "385.13"_m, 0, "1475.08"_m, "4218.60"_m));
}

TEST_P(Sales, ACashInvoiceThatIsPaidByCard) {
  user([] {
    auto invoice = invoiceTo("BERG", "K");
    sell(invoice, 1, "TENT", 3120);
    enterApproved(invoice);
  });

  EXPECT_THAT(balances(), ElementsAre("1460 23875.00", "1580 3900.00", "2445 -25665.00", "2611 -780.00",
                                      "3001 -3120.00", "4010 1790.00"));
  EXPECT_THAT(openItems(), IsEmpty());
  EXPECT_EQ(tentsInStock(), 13);
  EXPECT_THAT(ofItem("TENT"), FieldsAre(1, 3120, 1320));
  EXPECT_THAT(ofCustomer("BERG"), FieldsAre(3120, 3900, 3900, 1320, 0));
}

TEST_P(Sales, APartPaymentAndTheRestWithACashDiscount) {
  user([] {
    sellToBerg();
    auto part = receiptOf({{ReceiptRow::payment, 1001, 10000}});
    enterApproved(part);
  });
  EXPECT_THAT(openItems(), ElementsAre("1001 11553.50 11553.50"));

  // The discount of 2 percent on 21553.50 is 431.07. 83.12 of it are VAT, the same share as in the invoice, which has
  // 4156.05 of VAT.
  user([] {
    auto rest = receiptOf({{ReceiptRow::payment, 1001, "11122.43"_m}, {ReceiptRow::discount, 1001, "431.07"_m}});
    approveLater(rest);
  });

  EXPECT_THAT(balances(),
              ElementsAre("1460 14804.00", "1930 21122.43", "2445 -25665.00", "2611 -4011.88", "2631 -61.05",
                          "3001 -16380.00", "3003 -1017.45", "3731 347.95", "4010 10861.00"));
  EXPECT_THAT(openItems(), IsEmpty());
  EXPECT_EQ(tentsInStock(), 8);
  EXPECT_THAT(ofCustomer("BERG"), FieldsAre("17397.45"_m, "21553.50"_m, "21553.50"_m, "6093.45"_m, 0));
}

TEST_P(Sales, AReceiptOverThreeInvoices) {
  user([] {
    for (const int guides : {10, 20, 30}) { // 1060.00, 2120.00 and 3180.00
      auto invoice = invoiceTo("BERG");
      sell(invoice, guides, "GUIDE", 100);
      enterApproved(invoice);
    }
    auto receipt = receiptOf({{ReceiptRow::payment, NoInvoice, 5000}});
    receipt->BankFee = 15;
    WorkOutRecord(CreateFrom::receiptSplit, receipt.buffer());
    SumRows(*receipt);
    approveInList(receipt, RecordActions::approveReceipt);
  });

  EXPECT_THAT(posted(SourceType::receipt, 1),
              ElementsAre("1510 credit 1060.00", "1510 credit 2120.00", "1510 credit 1820.00", "6570 debit 15.00",
                          "1930 debit 5000.00", "1930 credit 15.00"));
  EXPECT_THAT(balances(), ElementsAre("1460 25665.00", "1510 1360.00", "1930 4985.00", "2445 -25665.00", "2631 -360.00",
                                      "3003 -6000.00", "6570 15.00"));
  EXPECT_THAT(openItems(), ElementsAre("1003 1360.00 1360.00"));
  EXPECT_EQ(tentsInStock(), 14);
  EXPECT_THAT(ofItem("GUIDE"), FieldsAre(60, 6000, 1680));
  EXPECT_THAT(ofCustomer("BERG"), FieldsAre(6000, 6360, 5000, 1680, 1360));
}

} // namespace
