// Prices and discounts of items in sales documents.
#include "ledger/money/prices.h"

#include "blocks/SalesAccBlock.h"
#include "blocks/VATCodesBlock.h"
#include "registers/CustCatVc.h"
#include "registers/DiscMatrixVc.h"
#include "registers/ExchRateVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "registers/QtyLevelVc.h"
#include "registers/RecipeVc.h"
#include "support/company.h"
#include "support/values.h"
#include "values/ItemKind.h"
#include "values/QuantityBasis.h"
#include "values/SalesKind.h"

#include <gtest/gtest.h>

namespace {

template <class T> void Store(const T &record) {
  Record<T> stored(record);
  StoreRecord(stored);
}

class Prices : public testing::Test {
protected:
  Prices() {
    SalesAccBlock accounts{.SalesAcc0 = "3000", .VATCode0 = "1", .VATCode1 = "E"};
    StoreSettings(accounts);
    Store<ItemVc>({.Code = "CHAIR", .Name = "Chair", .Price = 250, .Group = "SEATS", .CostPrice = 90, .ExtraCost = 10});
    Store<ItemGroupVc>({.Code = "SEATS", .SalesAcc = "3100"});
  }
  static m4val priceOf(const PriceTerms &terms) { return LookupItemPrice("CHAIR", 1, terms).price; }
  Company company;
};

TEST_F(Prices, ComeWithAccountVatCodeAndCost) {
  const ItemPrice found = LookupItemPrice("CHAIR", 1, {});
  EXPECT_EQ(found.price, 250);
  EXPECT_EQ(found.cost, 100);
  EXPECT_EQ(found.text, "Chair");
  EXPECT_EQ(found.salesAccount, "3100");
  EXPECT_EQ(found.vatCode, "1");
  EXPECT_EQ(LookupItemPrice("CHAIR", 1, {.salesKind = SalesKind::eu}).vatCode, "E");
  EXPECT_EQ(LookupItemPrice("CHAIR", 1, {}, 199).price, 199) << "typed";
  EXPECT_FALSE(LookupItemPrice("TABLE", 1, {}).item);

  Record<RecipeVc> recipe;
  recipe->Code = "SET";
  AddRow(*recipe, {.ItemCode = "CHAIR", .UseQty = 4});
  AddRow(*recipe, {.ItemCode = "CHAIR", .UseQty = Blank, .MakeQty = 1});
  StoreRecord(recipe);
  Store<ItemVc>({.Code = "SET", .ItemType = ItemKind::madeOfComponents, .CostPrice = Blank, .Recipe = "SET"});
  EXPECT_EQ(LookupItemPrice("SET", 1, {}).cost, 400) << "of its components";
}

TEST_F(Prices, AreConvertedFromTheCurrencyOfTheirList) {
  Store<ExchRateVc>({.CurncyCode = "USD", .TransDate = D(2000, 1, 1), .ExchRate = 200});
  Store<PriceListVc>({.Code = "HOME"});
  Store<PriceListVc>({.Code = "US", .CurncyCode = "USD"});
  for (const char *list : {"HOME", "US", "GONE"}) Store<PriceVc>({.PriceList = list, .ArtCode = "CHAIR", .Price = 100});
  const struct {
    const char *currency, *list;
    int rate, price;
  } cases[] = {
      {"EUR", "", 250, 100},   {"EUR", "HOME", 250, 40}, {"EUR", "GONE", 250, 40}, {"EUR", "US", 250, 80},
      {"USD", "US", 200, 100}, {"", "US", 0, 200},       {"", "HOME", 0, 100},
  };
  for (const auto &[currency, list, rate, price] : cases)
    EXPECT_EQ(priceOf({.currency = currency, .rate = rate, .priceList = list}), price) << currency << " " << list;
}

// `SalesAccBlock::InclVAT` says whether the prices of items include VAT. They are converted where a price list or a
// customer needs them the other way.
TEST_F(Prices, AreConvertedForWhoeverPaysAnotherVat) {
  VATCodesBlock codes[] = {{.VATCode = "1", .NetPrc = 12, .GrossPrc = Blank},
                           {.VATCode = "E", .GrossPrc = Blank},
                           {.VATCode = "2", .NetPrc = 25, .GrossPrc = Blank}};
  StoreBlock(VATCodesBlock::number, codes, sizeof codes);
  Store<PriceListVc>({.Code = "NET"});
  Store<PriceListVc>({.Code = "GROSS", .InclVAT = 1});
  Store<PriceListVc>({.Code = "SHELF", .InclVAT = 1});
  Store<PriceVc>({.PriceList = "SHELF", .ArtCode = "CHAIR", .Price = 280});
  EXPECT_EQ(priceOf({.priceList = "GROSS"}), 280);
  EXPECT_EQ(priceOf({.priceList = "NET"}), 250);
  for (const char *list : {"GROSS", "SHELF"}) {
    EXPECT_EQ(priceOf({.priceList = list, .salesKind = SalesKind::eu}), 250) << "nobody there pays the VAT";
    EXPECT_EQ(priceOf({.priceList = list, .vatCode = "E"}), 250) << "nor does he at home";
    EXPECT_EQ(priceOf({.priceList = list, .vatCode = "2"}), 280) << "at another rate it is the same";
    EXPECT_EQ(priceOf({.priceList = list, .salesKind = SalesKind::exported}), 280)
        << "without a code for exports, what is taken off again is that of the settings";
  }
  Store<QtyLevelVc>({.Code = "V", .BaseKind = QuantityBasis::rowValue, .Limit1 = 260, .Limit2 = Blank});
  Store<DiscMatrixVc>({.Code = "VALUE", .LevelCode = "V", .Disc1 = 30});
  const auto discount = [] {
    return LookupItemPrice("CHAIR", 1, {.priceList = "SHELF", .discountMatrix = "VALUE"}).discount;
  };
  EXPECT_EQ(discount(), 0) << "the levels are as the company's own prices are: it is for 250";
  auto accounts = Settings<SalesAccBlock>();
  accounts.InclVAT = 1;
  StoreSettings(accounts);
  EXPECT_EQ(discount(), 30);
  EXPECT_EQ(priceOf({.priceList = "GROSS"}), 250);
  EXPECT_EQ(priceOf({.priceList = "NET"}), "223.21"_m);
  EXPECT_EQ(priceOf({.salesKind = SalesKind::eu}), "223.21"_m);

  Store<ItemVc>({.Code = "NAIL", .Price = "0.125"_m});
  EXPECT_EQ(LookupItemPrice("NAIL", 1000, {}).price, "0.125"_m) << "what is not converted keeps its decimals";
  EXPECT_EQ(LookupItemPrice("NAIL", 1000, {.currency = "EUR", .rate = 200}).price, "0.06"_m);
}

TEST_F(Prices, HaveDiscountsByQuantity) {
  QtyLevelVc levels{.Code = "L", .BaseKind = QuantityBasis::quantity, .Limit1 = 10, .Limit2 = 50, .Limit3 = 100};
  levels.Limit4 = Blank;
  levels.Limit5 = 1; // ignored, as the list ends at the blank Limit4
  Store(levels);
  levels.Code = "V";
  levels.BaseKind = QuantityBasis::rowValue;
  Store(levels);
  Record<DiscMatrixVc> matrix;
  matrix->Code = "M";
  matrix->Disc0 = 1;
  AddRow(*matrix, {.Group = "SEATS", .LevelCode = "L", .Disc0 = 2, .Disc1 = 5, .Disc2 = 10, .Disc3 = 15});
  AddRow(*matrix, {.Group = "DEAR", .LevelCode = "V", .Disc3 = 30});
  StoreRecord(matrix);
  Store<CustCatVc>({.Code = "SHOPS", .DiscCode = "M"});

  const auto discount = [](const m4val &quantity, std::string_view group = "SEATS", std::string_view matrix = "M",
                           const m4val &unitsPriced = Blank) {
    ItemVc item;
    item.Group = group;
    item.PriceQty = unitsPriced;
    return GetQuantityDiscount(item, 30, quantity, "SHOPS", matrix).percent;
  };
  for (const auto &[quantity, percent] : {std::pair(9, 2), {10, 5}, {75, 10}, {500, 15}})
    EXPECT_EQ(discount(quantity), percent) << quantity;
  EXPECT_EQ(discount(4, "DEAR"), 30) << "for 120";
  for (const auto &[quantity, percent] : {std::pair(4, 0), {400, 30}})
    EXPECT_EQ(discount(quantity, "DEAR", "M", 100) + 0, percent) << quantity << " at 30 for a hundred";
  EXPECT_EQ(discount(500, "OTHER"), 1);
  EXPECT_EQ(discount(10, "SEATS", ""), 5) << "the matrix of the customer category";
  EXPECT_EQ(discount(10, "SEATS", "GONE"), Blank);

  const PriceTerms terms{.discountMatrix = "M"};
  EXPECT_EQ(LookupItemPrice("CHAIR", 10, terms, Blank, 40).discount, 5) << "levels count more than what was typed";
  Store<DiscMatrixVc>({.Code = "VALUE", .LevelCode = "V", .Disc3 = 30});
  EXPECT_EQ(LookupItemPrice("CHAIR", 1, {.currency = "EUR", .rate = 1000, .discountMatrix = "VALUE"}).discount, 30)
      << "25 euros are 250";
}

} // namespace
