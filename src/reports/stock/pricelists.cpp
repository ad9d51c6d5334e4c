// Report 10: the prices of all items in one price list. Report 90: the prices of one item in all price lists.
#include "blocks/SalesAccBlock.h"
#include "ledger/money/amounts.h"
#include "ledger/money/lookups.h"
#include "ledger/money/prices.h"
#include "ledger/money/vat.h"
#include "ledger/stock/quantities.h"
#include "messages/Stock.h"
#include "registers/PriceListVc.h"
#include "registers/PriceVc.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/ItemPrices.h"
#include "texts/ItemReports.h"
#include "texts/PriceList.h"
#include "texts/StockList.h"
#include "values/SalesKind.h"

namespace words = texts::ItemReports;

namespace {

// Prints sales prices with and without VAT, for many items in one price list or for one item in
// all lists. Both reports turn a stored price into this pair with WithAndWithoutVat, which must be
// told whether the price includes VAT. For a listed price the price list says so, for the item's
// own price the sales settings do. The VAT code is always the item's code for domestic sales.
struct Prices {
  m4val net, gross;
};

// The given price is kept as one of the two, and the other is calculated. At 25 %, a price of 125
// that includes VAT gives 100 and 125, and a price of 100 without VAT gives the same pair. A blank
// price gives two blanks, not zeros.
Prices WithAndWithoutVat(const m4val &price, std::string_view vatCode, bool inclVat) {
  if (price.isBlank()) return {price, price};
  const m4val vat = CalcVatAmount(vatCode, price, inclVat);
  return inclVat ? Prices{price - vat, price} : Prices{price, price + vat};
}

// Returns the item's cost in the currency of the price list, whose exchange rate is `rate`. If the item's price is for
// 100 pieces, the cost is that of 100 pieces.
m4val CostOf(const ItemVc &item, const m4val &rate) {
  // A blank cost is returned as it is, so that an unknown cost is not calculated with.
  return item.CostPrice.isBlank() ? item.CostPrice : DivideByRate(ForUnitsPriced(item.CostPrice, item), rate);
}

} // namespace

void PriceList(const RcVc &spec) {
  using namespace texts::PriceList;
  const std::string_view language = spec.SelText7;
  const bool ofList = !spec.SelText2.empty(), withMargins = spec.Opt4;
  const auto list = Find<PriceListVc>(spec.SelText2.view());
  // Without a price list, the items' own prices are printed, and these follow the general setting.
  const bool inclVat = ofList ? list->InclVAT : Settings<SalesAccBlock>().InclVAT;
  // Used only to convert the costs; the prices are printed as they are stored.
  const m4val rate = GetExchangeRate(list->CurncyCode, Today());
  const AskedItems asked = ItemsAskedFor(spec);

  Report report(Title);
  const auto inCurrency = [&](int heading) {
    return GetLangText(heading).str() + (list->CurncyCode.empty() ? "" : ", " + list->CurncyCode.str());
  };
  // With margins, the column with VAT makes room for cost, margin and percentage, and the name
  // gets less space. Each line passes all seven cells in both layouts, so a new column needs a
  // cell in the line below as well.
  Table table(report,
              {col::Text(words::Item, 0), col::Name(words::Name, withMargins ? 75 : 90, withMargins ? 215 : 310),
               col::Figure(inCurrency(ExclVAT), withMargins ? 290 : 390, ftDec23),
               col::Figure(inCurrency(InclVAT), 480, ftDec23).only(!withMargins),
               col::Figure(texts::StockList::Cost, 355, ftDec23).only(withMargins),
               col::Figure(words::Margin, 420, ftDec23).only(withMargins),
               col::Figure(MarginPercent, 480).only(withMargins)});
  table.headings();
  ForItems(asked, [&](Record<ItemVc> &item) {
    const auto listed = ofList ? Find<PriceVc>(spec.SelText2.view(), item->Code) : Record<PriceVc>();
    // An item without a price in the chosen list is left out. This comes before InItemGroup, so
    // that a group without prices gets no heading.
    if (ofList && !listed) return;
    if (asked.order == ListOrder::byGroup) InItemGroup(table, item->Group);
    const auto [net, gross] = WithAndWithoutVat(ofList ? listed->Price : item->Price,
                                                GetItemVatCode(item->Code, SalesKind::domestic), inclVat);
    // Both are in the currency of the price list and without VAT, so they can be subtracted.
    // Without a price there is no margin.
    const m4val cost = CostOf(*item, rate), margin = net.isBlank() ? net : net - cost;
    // The percentage is that of the net price: a price of 100 with a cost of 75 gives a margin of
    // 25, or 25 %.
    table.line({{item->Code, LinkOf(item)},
                *GetTranslatedText(item.rows(), language, item->Name),
                net,
                gross,
                cost,
                margin,
                M4ValTimes100(margin) / net});
  });
  table.total();
}

void ItemPrices(const RcVc &spec) {
  namespace labels = texts::ItemPrices;
  const auto item = Find<ItemVc>(spec.SelText1.view());
  // Tested before the report is created, so an unknown item gives a message instead of an empty
  // report.
  if (!item) return FailRun(msg::ItemMissing);

  Report report(labels::Title);
  report.line().label(0, labels::Item).at(70, item->Code, LinkOf(item)).at(170, item->Name);
  report.rule();
  const ItemStatusVc stock = GetStockLevel(item->Code);
  report.line()
      .label(0, labels::InStock)
      .right(120, {stock.InStock, ftDec3})
      .label(170, labels::Reserved)
      .right(290, {stock.Reserved, ftDec3})
      .label(340, labels::OnOrder)
      .right(450, {stock.OnPurchase, ftDec3});
  report.line();
  // This table prints only its headings. The lines come from PrintStockByLocation, which puts the
  // locations at 120 and the quantities at the position passed to it, so 120 and 290 must be the
  // same in both.
  Table(report, {col::Text(labels::Location, 120), col::Figure(labels::InStock, 290)}).headings();
  PrintStockByLocation(report, item->Code, {}, 290);
  report.line();

  Table table(report, {col::Text(labels::PriceList, 0), col::Name(0, 70, 235), col::Figure(words::VATCode, 290),
                       col::Figure(labels::ExclVAT, 370, ftDec23), col::Figure(labels::InclVAT, 450, ftDec23),
                       col::Figure(0, 480)});
  table.headings();
  const Str<2> vatCode = GetItemVatCode(item->Code, SalesKind::domestic);
  // Calculated once, because it is also the price for each list that does not have the item.
  const Prices base = WithAndWithoutVat(item->Price, vatCode, Settings<SalesAccBlock>().InclVAT);
  table.line({{}, GetLangText(labels::BasePrice), vatCode, base.net, base.gross});
  // If an item is not in a price list, customers pay the item's base price, which is in home currency.
  for (auto &list : Walk<PriceListVc>().breakable()) {
    const auto listed = Find<PriceVc>(list->Code, item->Code);
    const auto [net, gross] = listed ? WithAndWithoutVat(listed->Price, vatCode, list->InclVAT) : base;
    // The currency is left empty for the base price, even if the list itself has one.
    table.line({{list->Code, LinkOf(list)}, list->Name, vatCode, net, gross, listed ? list->CurncyCode : Str<5>()});
  }
  table.total();
}
