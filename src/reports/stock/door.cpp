#include "reports/stock/door.h"

#include "output/phrases.h"
#include "registers/ItemVc.h"
#include "reports/onscreen.h"
#include "reports/period.h"
#include "texts/CustomerSalesAndMargin.h"
#include "texts/GoodsReceipts.h"
#include "texts/ItemPrices.h"
#include "texts/ItemReports.h"
#include "texts/ItemSales.h"
#include "texts/ItemTransactions.h"
#include "texts/ItemsThatCanBeProduced.h"
#include "texts/OrderBacklogByItem.h"
#include "texts/PriceList.h"
#include "texts/Productions.h"
#include "texts/PurchaseSuggestions.h"
#include "texts/Recipes.h"
#include "texts/ReportWords.h"
#include "texts/SalesStatisticsTwoPeriods.h"
#include "texts/SerialNumberHistory.h"
#include "texts/StockList.h"
#include "windows/jobs/specifications.h"

using namespace phrases;

// Proposes a second period to compare with: the same days a year earlier.
static void CompareWithYearBefore(RcVc &spec) {
  spec.SelText7 = RangeText(DateAddYears(spec.sStartDate, -1), DateAddYears(spec.sEndDate, -1));
}

// Proposes no period, because open orders may be of any year.
static void ProposeAnyDay(RcVc &spec) {
  spec.sStartDate = spec.sEndDate = {};
  spec.Period2Str = {};
}

void JoinStockReports() {
  const Phrase order =
      OneOf(&Asked::Opt3, {{0, Selections::ByNumber}, {1, Selections::ByGroup}, {2, Selections::ByName}});
  const Phrase regions = Either(
      When([](const Asked &asked) { return asked.Opt2 && asked.Opt3 && asked.Opt4; }, Always(Selections::AllCustomers)),
      ListOf({{&Asked::Opt2, Selections::DomesticCustomers},
              {&Asked::Opt3, Selections::EUCustomers},
              {&Asked::Opt4, Selections::ExportCustomers}}));
  const Phrase items = ItemsOfGroup(&Asked::SelText1, &Asked::SelText3);
  const Phrase department = Labelled(Selections::Department, &Asked::SelText5);
  const PageHead ofReorders = {
      items,
      {2, order},
      department,
      {3, When(&Asked::Opt4, Selections::WithoutEmptyLines)},
      Labelled(texts::ItemPrices::Location, &Asked::SelCode1),
      WhenSet(&Asked::SelText2, Suppliers),
      When([](const Asked &asked) { return !asked.SelText2.empty(); },
           OneOf(&Asked::Opt2, {{0, Selections::DefaultSupplierOnly}}, texts::PurchaseSuggestions::AnyOfHis)),
      When(&Asked::Opt5, texts::PurchaseSuggestions::OnlyToOrder)};
  static const Run runs[] = {
      {.number = 8,
       .body = StockList,
       .head = {items,
                {2, order},
                department,
                Labelled(texts::ItemPrices::Location, &Asked::SelText2),
                Either(
                    OneOf(&Asked::Opt12, {{1, texts::StockList::AtSalesPrices}, {2, texts::StockList::AtCostPrices}}),
                    When([](const Asked &) { return !IsSmallEdition(); },
                         OneOf(&Asked::Opt2, {{0, texts::StockList::AtPurchaseExchangeRates},
                                              {1, texts::StockList::AtTodayExchangeRates}}))),
                Labelled(texts::StockList::StockOn, &Asked::SelDate1)},
       .propose = [](RcVc &spec) { spec.Opt3 = 1; }},
      {.number = 9,
       .body = ItemSalesReport,
       .head = {InPeriod(),
                {2, When(&Asked::RepVariant, texts::ItemSales::SalesAndStock)},
                items,
                department,
                Either(WhenSet(&Asked::SelText2, Customers),
                       Either(Labelled(texts::ReportWords::CustomerCategory, &Asked::SelText4),
                              Always(Selections::AllCustomers))),
                Labelled(Selections::OrderClass, &Asked::SelCode1)}},
      {.number = 10,
       .body = PriceList,
       .head = {items,
                {2, order},
                department,
                Labelled(texts::PriceList::Title, &Asked::SelText2, ": "),
                Labelled(texts::PriceList::Language, &Asked::SelText7)},
       .propose = [](RcVc &spec) { spec.Opt3 = 1; }},
      {.number = 11, .body = ReorderList, .head = ofReorders},
      {.number = 12, .body = ItemList, .head = {items, {2, order}, department}},
      {.number = 14,
       .body = CustomerSalesAndMargin,
       .head = {InPeriod(), Customers(&Asked::SelText1),
                Labelled(texts::ReportWords::CustomerCategory, &Asked::SelText3), CustomerClasses(),
                WhenSet(&Asked::SelText2, Items), Salesperson(&Asked::SelText5),
                Labelled(texts::CustomerSalesAndMargin::SalesAtLeast, &Asked::RcAmount1),
                Labelled(texts::CustomerSalesAndMargin::MarginAtLeast, &Asked::RcAmount2)},
       .check = CoversWholeMonths},
      {.number = 53,
       .body = GoodsReceiptJournal,
       .head = {InPeriod(),
                {2, Detail()},
                Numbers(texts::GoodsReceipts::AllGoodsReceipts, texts::GoodsReceipts::GoodsReceipt, &Asked::SelText1),
                Numbers(texts::GoodsReceipts::AllPurchaseOrders, texts::GoodsReceipts::PurchaseOrders,
                        &Asked::SelRange2),
                Labelled(Selections::Supplier, &Asked::SelText2),
                WhetherApproved(&Asked::Opt2, &Asked::Opt3)},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = 1; }},
      {.number = 73,
       .body = ItemTransactions,
       .head = {InPeriod(),
                ItemsOfGroup(&Asked::SelText1, &Asked::SelText3),
                department,
                Joined(", ", {{&Asked::Opt2, Selections::Invoices},
                              {&Asked::Opt3, Selections::Deliveries},
                              {&Asked::Opt4, Selections::GoodsReceipts},
                              {&Asked::Opt5, Selections::StockMovements},
                              {&Asked::Opt6, Selections::Productions},
                              {&Asked::Opt7, texts::ItemTransactions::StockIssues}}),
                {2, OneOf(&Asked::RepVariant,
                          {{0, texts::ItemTransactions::Quantities}, {1, texts::ItemTransactions::Values}},
                          texts::ItemTransactions::SalesPrices)},
                When(&Asked::Opt12, texts::ItemReports::StockedItemsOnly),
                Labelled(texts::ItemTransactions::Location, &Asked::SelRange2, ": ")},
       .propose = [](RcVc &spec) { spec.Opt2 = spec.Opt3 = spec.Opt4 = spec.Opt5 = spec.Opt6 = spec.Opt7 = 1; }},
      {.number = 74,
       .body = StocktakingList,
       .head = {ItemsOfGroup(&Asked::SelText1, &Asked::SelText3),
                OneOf(&Asked::RepVariant, {{0, Selections::ByNumber}}, Selections::ByInventoryCode),
                Labelled(Selections::InventoryCode, &Asked::SelText2),
                Labelled(texts::ItemPrices::Location, &Asked::SelText5)}},
      {.number = 77, .body = PurchaseSuggestionList, .head = ofReorders},
      {.number = 78,
       .body = Recipes,
       .head = {Either(Labelled(texts::Productions::Recipe, &Asked::SelText1, " "), Always(texts::Recipes::AllRecipes)),
                ItemsOfGroup(&Asked::SelText2, &Asked::SelText3)}},
      {.number = 79,
       .body = ProductionJournal,
       .head = {InPeriod(),
                Numbers(texts::Productions::AllProductions, texts::Productions::Production, &Asked::SelText1),
                {2, Detail()}}},
      {.number = 80,
       .body = ItemsThatCanBeProduced,
       .head = {items,
                {2, Detail()},
                department,
                When(&Asked::Opt2, texts::ItemsThatCanBeProduced::ComponentsExpanded),
                When(&Asked::Opt3, Selections::ByGroup)}},
      {.number = 84,
       .body = SerialNumberHistory,
       .head = {InPeriod(), ItemsOfGroup(&Asked::SelText1, &Asked::SelText3),
                Labelled(texts::SerialNumberHistory::SerialNumber, &Asked::SelText2), department,
                Labelled(texts::ItemTransactions::Location, &Asked::SelRange2, ": ")}},
      {.number = 90, .body = ItemPrices, .head = ToldBelow()},
      {.number = 96,
       .body = StockMovementJournal,
       .head = {Numbers(Selections::AllNumbers, Selections::Number, &Asked::SelText1)}},
      {.number = 98, .body = LocationList, .head = {Labelled(texts::ItemPrices::Location, &Asked::SelText1)}},
      {.number = 119,
       .body = RecipesOfItems,
       .head = {ItemsOfGroup(&Asked::SelText2, &Asked::SelText3), {2, Detail()}}},
      {.number = 168,
       .body = SalesOfTwoPeriods,
       .head = {InPeriod(), Labelled(texts::SalesStatisticsTwoPeriods::SecondPeriod, &Asked::SelText7, " "),
                Customers(&Asked::SelText1), Labelled(texts::ReportWords::CustomerCategory, &Asked::SelText4),
                ItemsOfGroup(&Asked::SelText2, &Asked::SelText3)},
       .propose = CompareWithYearBefore},
      {.number = 176,
       .body = CustomerSales,
       .head = {VATNumber(),
                {2, Company(&CompanyBlock::Addr1)},
                InPeriod(),
                {3, Company(&CompanyBlock::Addr2)},
                WhenSet(&Asked::SelText1, Customers),
                {4, Company(&CompanyBlock::Addr3)},
                regions,
                CustomerClasses()},
       .propose = [](RcVc &spec) { spec.Opt3 = 1; },
       .check = CoversWholeMonths},
      {.number = 177,
       .body = OrderBacklogByItem,
       .head = {InPeriod(),
                items,
                department,
                {2, OneOf(&Asked::Opt7, {{0, texts::StockList::AtTodayExchangeRates},
                                         {1, texts::OrderBacklogByItem::AtOrderDateExchange}})},
                order,
                {3, OneOf(&Asked::Opt8, {{0, texts::OrderBacklogByItem::CostPriceItem},
                                         {1, texts::OrderBacklogByItem::CostPriceOrder}})}},
       .propose = ProposeAnyDay},
  };
  reports.add(runs);

  static const RecordAction actions[] = {
      Action<ItemVc>{.number = RecordActions::reportItem,
                     .run = [](ItemVc &item, Recid) { return ShowOnScreen({.rn = 90, .SelText1 = item.Code.view()}); },
                     .whileEdited = Edited::runs},
  };
  AddActions(actions);
}
