// The reports on items, for one company. They have to agree with each other and with the stock account.
#include "modules/stock.h"
#include "reports/reports.h"

#include "ledger/books/balances.h"
#include "messages/Reports.h"
#include "registers/CustCatVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "reports/stock/door.h"
#include "values/PostedCost.h"

using testing::Contains;

namespace {

// Goods received in February: ten A at 30 and ten at 50, ten B at 7, and the items UNIT with the serial numbers U1 and
// U2 at 100 each. What happens on the first days of March:
//    1  four A and U1 are moved to the SHOP
//    2  two KIT are issued, which take four A at 30 and two B
//    3  ACME buys eight A for 100, which have cost 6 times 30 and twice 50
//    4  BETA buys a KIT for 300, and U2 for 500 on an order of the class WEB
class StockReports : public Stock {
protected:
  StockReports() {
    PrepareReports();
    JoinStockReports();
    Change<ItemGroupVc>("GOODS", [](auto &group) { group.CostMode = PostedCost::stockValue; });
    Change<ItemVc>("UNIT", [](auto &item) { item.Group = "GOODS"; });
    Change<ItemVc>("A", [](auto &item) { item.Price = 100, item.MinLevel = 10; });
    Change<CustVc>("ACME", [](auto &customer) { customer.CustCat = "BIG"; });
    Put(CustVc{.Code = "BETA", .CustCat = "SMALL"});
    for (const char *category : {"BIG", "SMALL"}) Put(CustCatVc{.Code = category});
    receive("A", 10, 30), receive("A", 10, 50), receive("B", 10, 7);
    receive("UNIT", 1, 100, "U1"), receive("UNIT", 1, 100, "U2");

    entered(movementOf({{.ItemCode = "A", .Qty = 4}, {.ItemCode = "UNIT", .Qty = 1, .SerialNr = "U1"}}));
    auto issue = issueOf({{.ItemCode = "KIT", .Qty = 2, .Recipe = "KIT"}});
    issue->TransDate = D(2005, 3, 2);
    entered(issue);
    sell(3, "ACME", with(sold("A", 8, 100), &Row::Margin, 520));
    sell(4, "BETA", with(sold("KIT", 1, 300), &Row::Margin, 193));
    sell(4, "BETA", with(with(sold("UNIT", 1, 500), &Row::SerialNr, "U2"), &Row::Margin, 400), "WEB");
  }
  static void sell(int day, std::string_view customer, const Row &row, std::string_view orderClass = {}) {
    auto invoice = invoiceOf({row});
    invoice->CustCode = customer, invoice->OrdSelCode = orderClass;
    invoice->InvDate = invoice->TransDate = D(2005, 3, day);
    stored(invoice);
  }
  static Lines bodyOf(int report, const Ask &ask = {}) { return without(1, linesOf(report, ask)); }
  static Lines transactions(const Ask &ask) {
    return bodyOf(73, [&](RcVc &spec) {
      spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = 1;
      ask(spec);
    });
  }
};

TEST_F(StockReports, TheStockListIsWhatTheTransactionsAndTheAccountsLeave) {
  EXPECT_THAT(bodyOf(8), ElementsAre("A||6|50|300.00|", "B||7|7|49.00|", "UNIT||1|100|100.00|", "Total||14||449.00|"));
  const auto balance = [](const char *account) { return AccountSums({account}).upTo(D(2005, 3, 31)).net(); };
  EXPECT_EQ(800 + 70 + 200 + balance("1460") + balance("1465"), 449) << "the receipts were not posted";
  EXPECT_THAT(transactions([](RcVc &) {}),
              ElementsAre("A||20|4|18|6|", "B||10||3|7|", "UNIT||2|1|2|1|", "Total||32|5|23|14|"));
  sell(5, "BETA", with(sold("B", 12, 20), &Row::Margin, 0)); // five of these are sold before they are received
  receive("B", 10, 9);
  const std::string stock = bodyOf(8).back(), value = stock.substr(stock.rfind('|', stock.size() - 2));
  for (const std::int16_t figures : {1, 2})
    EXPECT_THAT(transactions([=](RcVc &spec) { spec.RepVariant = figures; }).back(), testing::EndsWith(value))
        << figures;

  EXPECT_THAT(bodyOf(8, [](RcVc &spec) { spec.SelText1 = "A", spec.SelDate1 = D(2005, 3, 2), spec.RepVariant = 1; }),
              ElementsAre("Source|||||", "A|||||", "GREC:2|050202|10|50|500.00|", "GREC:1|050201|6|30|180.00|",
                          "||16|42.5|680.00|", "Total||16||680.00|"));
  EXPECT_THAT(bodyOf(8, [](RcVc &spec) { spec.SelText1 = "A", spec.RepVariant = 2, spec.Opt12 = 2; }),
              ElementsAre("A|||||", "MAIN|2|", "SHOP|4|", "||6|30.00|180.00|", "Total||6||180.00|"));
  const auto inMain = [](std::string_view typed) {
    return bodyOf(8, [=](RcVc &spec) { spec.SelText2 = typed, spec.SelDate1 = D(2005, 3, 2); });
  };
  EXPECT_EQ(inMain("main "), inMain("MAIN"));
  EXPECT_THAT(starting({"|A|"}, linesOf(74, [](RcVc &spec) { spec.SelText5 = "SHOP"; })),
              ElementsAre("|A|||4|..............|"));

  EXPECT_EQ(starting({"A|"}, bodyOf(11)).size(), 1u);
  Change<ItemVc>("A", [](auto &item) { item.Closed = 1; });
  EXPECT_TRUE(starting({"A|"}, bodyOf(11)).empty()) << "nobody orders it any more";
}

TEST_F(StockReports, TellEachEntryAndEachSerialNumber) {
  EXPECT_THAT(transactions([](RcVc &spec) { spec.SelText1 = "B", spec.Opt10 = 1; }),
              ElementsAre("B||", "|Opening|||10|10|", "050302|Stock issue / component|1|MAIN|-2|8|",
                          "050304|Invoice / component|2|MAIN|-1|7|", "Closing||||7||"));
  EXPECT_THAT(transactions([](RcVc &spec) { spec.SelText1 = "UNIT", spec.Opt10 = 1, spec.RepVariant = 2; }),
              Contains("050304|Invoice|3|MAIN|-1|500|-500.00|"));
  EXPECT_THAT(bodyOf(84), ElementsAre("UNIT||", "050301|Stock movement|1|MAIN|U1|-1|",
                                      "050301|Stock movement|1|SHOP|U1|1|", "050304|Invoice|3|MAIN|U2|-1|"));
  const auto numbers = [](const tLongDate &day, std::string_view location) {
    return starting({"Serial", "|U"},
                    linesOf(8, [&](RcVc &spec) { spec.Opt11 = 1, spec.SelDate1 = day, spec.SelText2 = location; }));
  };
  EXPECT_THAT(numbers({}, ""), ElementsAre("Serial no.|U1|1|"));
  EXPECT_THAT(numbers(D(2005, 3, 3), "MAIN"), ElementsAre("Serial no.|U2|1|"));
  EXPECT_THAT(numbers(D(2005, 2, 28), "MAIN"), ElementsAre("Serial no.|U1|1|", "|U2|1|"));
}

TEST_F(StockReports, SalesAreTheSameByItemAndByCustomer) {
  EXPECT_EQ(bodyOf(9).back(), "Total||10||1113.00|1600.00|");
  EXPECT_THAT(starting({"|"}, bodyOf(9, [](RcVc &spec) { spec.SelText1 = "A:"; })), ElementsAre()) << "without an item";
  EXPECT_THAT(starting({"Total"}, linesOf(9, [](RcVc &spec) { spec.SelText4 = "A:Z", spec.SelCode1 = "WEB"; })),
              ElementsAre("Total BIG||0||0.00|0.00|", "Total SMALL||1||400.00|500.00|", "Total||1||400.00|500.00|"));
  const Lines withStock = linesOf(9, [](RcVc &spec) { spec.RepVariant = 1, spec.sStartDate = D(2005, 3, 4); });
  EXPECT_THAT(Lines(withStock.end() - 3, withStock.end()),
              ElementsAre("Quantity|2|10|", "Sales|800.00|1600.00|", "Margin %|74.1|69.6|"));
  EXPECT_EQ(linesOf(168, [](RcVc &spec) { spec.SelText7 = "050301:050303"; }).back(),
            "Total||8|800.00|10|1600.00|2|800.00|");
  EXPECT_EQ(bodyOf(14, [](RcVc &spec) { spec.RepVariant = 1, spec.RcAmount2 = Blank; }).back(),
            "Total||1113.00|69.6|1600.00|");
  EXPECT_THAT(bodyOf(14, [](RcVc &spec) { spec.SelText2 = "KIT", spec.RcAmount2 = Blank; }),
              ElementsAre("BETA||193.00|64.3|300.00|"));
  EXPECT_EQ(bodyOf(176, [](RcVc &spec) { spec.Opt2 = 1; }).back(), "Total||||1600.00|");
  linesOf(176, [](RcVc &spec) { spec.sEndDate = D(2005, 3, 30); });
  EXPECT_EQ(shownMessages.back().number, msg::WholeMonthsOnly);
}

TEST_F(StockReports, TellWhatIsOrderedLacksAndCanBeMade) {
  Record<OrderVc> order(OrderVc{.SerNr = 1, .OrdDate = D(2005, 3, 9)});
  AddRow(*order, {.RowKind = 1, .ArtCode = "A", .Quant = 3, .Price = 900, .vRebate = 10, .PriceUnit = 10});
  entered(order);
  Put(ItemSupplierVc{.ItemCode = "A", .VECode = "MAKER", .VEItemCode = "a-1", .DefaultFlag = 1, .MinOrdQty = 12});
  EXPECT_THAT(bodyOf(11, [](RcVc &spec) { spec.Opt5 = 1; }), ElementsAre("A||6|3|3|0|12|"));
  EXPECT_THAT(bodyOf(77), ElementsAre("A|a-1/MAKER|6|3|3|0|12|"));
  // A list for one supplier leaves out goods of other suppliers, but has goods without a supplier.
  for (const auto &[supplier, isHis] : {std::pair("MAKER", 1), std::pair("OTHER", 0)}) {
    const Lines lines = bodyOf(11, [&](RcVc &spec) { spec.SelText2 = supplier; });
    EXPECT_THAT(starting({"A|"}, lines), testing::SizeIs(isHis)) << supplier;
    EXPECT_THAT(starting({"B|"}, lines), testing::SizeIs(1)) << supplier;
  }
  EXPECT_THAT(bodyOf(80), ElementsAre("KIT||0|0|3|"));
  EXPECT_THAT(bodyOf(177, [](RcVc &spec) { spec.Opt31 = 1; }),
              ElementsAre("GOODS||3|90.00|243.00|", "Total||3|90.00|243.00|"));
}

TEST_F(StockReports, ShowPricesWithAndWithoutVat) {
  Put(PriceListVc{.Code = "SHOP", .InclVAT = 1});
  Put(PriceVc{.PriceList = "SHOP", .ArtCode = "A", .Price = 150});
  EXPECT_THAT(bodyOf(10, [](RcVc &spec) { spec.SelText2 = "SHOP", spec.Opt4 = 1; }),
              ElementsAre("A||120.00|30.00|90.00|75.00|"));
  EXPECT_THAT(starting({"|Base", "SHOP"}, linesOf(90, [](RcVc &spec) { spec.SelText1 = "A"; })),
              ElementsAre("SHOP|4|", "|Base price||100.00|125.00||", "SHOP|||120.00|150.00||"));
}

} // namespace
