// Report 8: the stock on a day and its value, item by item. Two other layouts also show the locations of an item, or
// the goods receipts that its stock came from.
#include "texts/StockList.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockvalue.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/history.h"
#include "reports/stock/items.h"
#include "texts/ItemReports.h"
#include "texts/Sources.h"
#include "values/Country.h"
#include "values/ItemKind.h"

using namespace texts::StockList;
namespace words = texts::ItemReports;

namespace {

enum Layout { plain, withLots, withLocations };
enum ValuedAt { fifoCost, salesPrice, costPrice };
constexpr int quantityPlace = 310, costPlace = 390;

class StockListReport {
public:
  explicit StockListReport(const RcVc &spec) : spec_(spec) {}

  void print() {
    table_.headings(layout_ != withLots);
    if (layout_ == withLots) lots_.headings();
    const AskedItems asked = ItemsAskedFor(spec_);
    ForItems(asked, [&](Record<ItemVc> &item) {
      if (asked.order == ListOrder::byGroup) InItemGroup(table_, item->Group, {.summed = false});
      if (item->ItemType != ItemKind::stocked) return;
      const StockValue stock = stockOf(*item);
      if (onlyInStock_ && stock.quantity.isZero()) return;
      printItem(*item, stock);
    });
    table_.total();
  }

private:
  // Some companies do not keep costs for each location. Then the stock at a location is valued at the average unit cost
  // of the item at all locations.
  StockValue stockOf(const ItemVc &item) const {
    if (layout_ != withLocations || valuation_.location.empty() || CostsPerLocation())
      return ValueOfStock(item.Code, valuation_);
    const StockValue all = ValueOfStock(item.Code, {.day = valuation_.day, .atTodaysRates = valuation_.atTodaysRates});
    const m4val quantity = GetStockLevelAtDate(item.Code, valuation_.location, valuation_.day);
    return {quantity, all.unitCost().isBlank() || quantity < 0 ? m4val::blank() : quantity * all.unitCost()};
  }

  // The price of one unit, if the user chose to value the stock at sales prices or cost prices. In Iceland a negative
  // stock is always valued at the cost price.
  std::optional<m4val> fixedPriceOf(const ItemVc &item, const StockValue &stock) const {
    if (valuedAt_ == salesPrice) return item.PriceQty.isZero() ? item.Price : item.Price / item.PriceQty;
    if (valuedAt_ == costPrice || (inIceland_ && stock.quantity < 0)) return item.CostPrice;
    return {};
  }

  void printItem(const ItemVc &item, const StockValue &stock) {
    const auto price = fixedPriceOf(item, stock);
    const m4val unit = price.value_or(stock.unitCost()), value = price ? stock.quantity * *price : stock.value;
    if (layout_ == plain) {
      table_.line({{item.Code, LinkOf(item)}, item.Name, stock.quantity, unit, value});
    } else {
      report_.keepTogether(4);
      table_.uncounted({{item.Code, LinkOf(item)}, item.Name});
      if (layout_ == withLots) printLots(stock, price);
      if (layout_ == withLocations && valuation_.location.empty())
        PrintStockByLocation(report_, item.Code, valuation_.day, quantityPlace);
      report_.rule(quantityPlace - 60, 480);
      table_.line({{}, {}, stock.quantity, unit, value});
    }
    if (withSerialNumbers_) printSerialNumbers(item);
    if (layout_ != plain) report_.line(5);
  }

  // Prints a line for each goods receipt, production or stock movement that the stock came from, and a line without a
  // source for the rest of the quantity.
  void printLots(const StockValue &stock, const std::optional<m4val> &price) {
    m4val quantity = stock.quantity, value = stock.value;
    for (const auto &[lot, cost] : stock.layers) {
      const int source = lot.source == GoodsInVc::number ? texts::Sources::GoodsReceipt
                         : lot.source == ProdVc::number  ? texts::Sources::Production
                                                         : texts::Sources::StockMovement;
      lots_.uncounted({GetLangText(source).str() + ":" + std::to_string(lot.number), lot.date, lot.quantity,
                       price.value_or(lot.unitCost), price ? lot.quantity * *price : cost});
      quantity -= lot.quantity;
      value -= cost;
    }
    if (quantity > 0 && !stock.layers.empty())
      lots_.uncounted({{}, {}, quantity, price.value_or(value / quantity), price ? quantity * *price : value});
  }

  void printSerialNumbers(const ItemVc &item) {
    if (!HasSerialNumbers(item.Code)) return;
    for (bool first = true;
         const auto &[number, quantity] : SerialNumbersInStock(item.Code, valuation_.location, valuation_.day)) {
      auto line = report_.line();
      line.at(15, std::exchange(first, false) ? GetLangText(SerialNo) : str255());
      line.at(110, number).right(quantityPlace, {quantity, ftDec3});
    }
  }

  const RcVc &spec_;
  const int layout_ = spec_.RepVariant, valuedAt_ = spec_.Opt12;
  const bool withSerialNumbers_ = spec_.Opt11, onlyInStock_ = spec_.Opt31;
  const bool inIceland_ = GetCountryCode() == Country::iceland;
  const Valuation valuation_{spec_.SelText2.view(), spec_.SelDate1, spec_.Opt2 != 0};
  const FieldType costType_ = valuedAt_ != fifoCost ? ftDec23 : inIceland_ ? ftAmount : ftDec5;

  Report report_{Title};
  Table table_{report_,
               {col::Text(words::Item, 0), col::Name(words::Name, 90, 260), col::Sum(Quantity, quantityPlace, ftDec3),
                col::Figure(valuedAt_ == salesPrice ? Price : Cost, costPlace, costType_), col::Sum(Value, 480)}};
  Table lots_{report_,
              {col::Text(Source, 90), col::Text(0, 175), col::Figure(0, quantityPlace, ftDec3),
               col::Figure(0, costPlace, costType_), col::Figure(0, 480)}};
};

} // namespace

void StockList(const RcVc &spec) { StockListReport(spec).print(); }
