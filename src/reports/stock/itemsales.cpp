// Report 9: the sales of each item to all customers, to one, or to each customer category. The second layout also has
// the sales of the fiscal year, the stock and the prices.
#include "texts/ItemSales.h"
#include "blocks/SalesAccBlock.h"
#include "core/needs.h"
#include "ledger/money/vat.h"
#include "ledger/records/periods.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockvalue.h"
#include "modules/sales/statistics.h"
#include "registers/CustCatVc.h"
#include "registers/CustItemStatVc.h"
#include "registers/CustVc.h"
#include "registers/ItemStatVc.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/ItemReports.h"
#include "texts/ReportWords.h"
#include "values/SalesKind.h"

using namespace texts::ItemSales;
namespace words = texts::ItemReports;

namespace {

using SoldItems = std::map<std::string, ItemFigures>; // by item code; "" has the sales without an item

// Tests quantity and sales but not the margin. Returned goods count as something: a quantity of -2
// with sales of -100 is not nothing, and neither is a quantity of zero with sales left over.
bool IsNothing(const ItemFigures &figures) { return figures.quantity.isZero() && figures.sales.isZero(); }
// A selected customer takes precedence: if SelText2 is filled, the categories in SelText4 are
// ignored.
bool IsByCategory(const RcVc &spec) { return spec.SelText2.empty() && !spec.SelText4.empty(); }

// Calls `take` for each customer category that the user selected, or once with null if he selected none.
void ForBuyers(const RcVc &spec, const std::function<void(const CustCatVc *category)> &take) {
  // Null means one run for all the sales asked for. SoldTo then decides between the one customer
  // and all customers.
  if (!IsByCategory(spec)) return take(nullptr);
  for (auto &category : Walk<CustCatVc>().within(SplitRange(spec.SelText4)).breakable()) take(&*category);
}

// Collects the figures by item code. The statistics records only tell which items to ask for,
// while the figures come from `sales`, which knows the period. So an item whose record is older
// than the period still gets an entry. If several customers of a category bought the same item,
// their figures are added: quantities of 3 and 5 become 8.
SoldItems SoldTo(const CustCatVc *category, const ItemSalesInPeriod &sales, const RcVc &spec) {
  SoldItems sold;
  const auto add = [&](const Str<20> &item, std::string_view customer) {
    // An empty item code passes whatever range was selected, so the sales without an item are
    // collected under "" as well. The caller decides whether to print them.
    if (item.empty() || IsInRange(item, spec.SelText1)) sold[item.str()] += sales.of(item, customer);
  };
  const auto addCustomer = [&](const Str<20> &customer) {
    for (auto &statistics : Walk<CustItemStatVc>(customer).breakable()) add(statistics->ArtCode, customer);
  };
  // The order of the cases matters: a category is passed only if no customer was selected. In the
  // last case the customer stays empty, which stands for the sales to all customers.
  if (category)
    for (auto &customer : Walk(CustVc::By::Group, category->Code).breakable()) addCustomer(customer->Code);
  else if (!spec.SelText2.empty())
    addCustomer(spec.SelText2.view());
  else
    for (auto &statistics : Walk<ItemStatVc>().breakable()) add(statistics->ArtCode, {});
  return sold;
}

// ---- sales ----------------------------------------------------------------------------------------------------------

void PrintSales(Report &report, const RcVc &spec) {
  const bool byGroup = !spec.SelText3.empty(), onlySold = spec.Opt31;
  const TextRange items = SplitRange(spec.SelText1);
  // Sales without an item belong to no item range, group or department. Their line would not fit a
  // narrower selection, so it is printed only if none of these was chosen.
  const bool isOfAllItems = !byGroup && items.from.empty() && items.to.empty() && spec.SelText5.empty();
  const ItemSalesInPeriod sales(spec.sStartDate, spec.sEndDate, spec.SelCode1);

  Table table(report, {col::Text(words::Item, 0), col::Name(words::Name, 75, 235), col::Sum(Quantity, 288, ftDec3),
                       col::Text(0, 293), col::Sum(Margin, 400).only(!IsSmallEdition()), col::Sum(Sales, 480)});
  table.headings();
  ForBuyers(spec, [&](const CustCatVc *category) {
    if (category) InCategory(table, category->Code);
    // Not const, because the lookups with [] below add empty figures for items that have no
    // statistics. Such items are printed too, unless only sold items were asked for.
    SoldItems sold = SoldTo(category, sales, spec);
    ForItems(ItemsAskedFor(spec, byGroup), [&](Record<ItemVc> &item) {
      const ItemFigures &figures = sold[item->Code.str()];
      if (onlySold && IsNothing(figures)) return;
      // Called after the test above, so a group without printed items gets no heading. Within a
      // category it is skipped, because InCategory uses the same grouping of the table and each
      // new item group would end the category's sum.
      if (byGroup && !category) InItemGroup(table, item->Group);
      table.line({{item->Code, LinkOf(item)}, item->Name, figures.quantity, item->Unit, figures.margin, figures.sales});
    });
    const ItemFigures &rest = sold[""];
    if (isOfAllItems) table.line({{}, GetLangText(WithoutItem), rest.quantity, {}, rest.margin, rest.sales});
  });
  table.total();
}

// ---- sales and stock ------------------------------------------------------------------------------------------------

struct Sold {
  // Both are looked up separately, and neither is derived from the other. Adding two of these adds
  // the period and the year side by side.
  ItemFigures period, year;
  void operator+=(const Sold &more) { period += more.period, year += more.year; }
};

// Right edges of the two columns of figures. The dates at the top of the report use them too, so
// that they stand above their figures.
constexpr int periodPlace = 165, yearPlace = 290;

// Prints three lines: quantity, sales and margin. For an item, its prices and its stock are printed beside them.
void PrintBlock(Report &report, const Sold &sold, const ItemVc *item = nullptr) {
  // No day and no location are passed, so the period of the report has no influence on this stock.
  // For a sum there is no item, and `stock` stays unused.
  const StockValue stock = item ? ValueOfStock(item->Code) : StockValue();
  {
    // Each line object has its own block, so it ends before the next line is begun.
    auto line = report.line();
    line.label(15, Quantity).right(periodPlace, {sold.period.quantity, ftDec3});
    line.right(yearPlace, {sold.year.quantity, ftDec3});
    if (item)
      line.label(305, CostPrice).right(395, item->CostPrice).label(405, InStock).right(480, {stock.quantity, ftDec3});
  }
  {
    auto line = report.line();
    line.label(15, Sales).right(periodPlace, sold.period.sales).right(yearPlace, sold.year.sales);
    if (item) {
      // A blank unit cost is passed on without rounding, so that it stays blank.
      line.label(305, UnitCost)
          .right(395, stock.unitCost().isBlank() ? stock.unitCost() : M4ValRound(stock.unitCost(), 2));
      line.label(405, Reserved).right(480, {GetStockLevel(item->Code).Reserved, ftDec3});
    }
  }
  auto line = report.line();
  // The percentage is calculated from the added amounts, not averaged. With margins of 50 on sales
  // of 100 and 10 on sales of 900, the sum shows 60 of 1000, which is 6 %.
  line.label(15, MarginPercent).right(periodPlace, {PercentOf(sold.period.margin, sold.period.sales), ftDec1});
  line.right(yearPlace, {PercentOf(sold.year.margin, sold.year.sales), ftDec1});
  if (!item) return;
  // The item's price is shown without VAT. There is no customer here to take the VAT code from, so
  // the one for domestic sales is used.
  const Str<2> vatCode = GetItemVatCode(item->Code, SalesKind::domestic);
  line.label(305, Price).right(395, AmountLessVat(vatCode, item->Price, Settings<SalesAccBlock>().InclVAT));
}

void PrintSum(Report &report, std::string_view of, const Sold &sold) {
  // Room for the heading, the three lines of PrintBlock and the rule.
  report.keepTogether(5);
  report.line().at(0, GetLangText(texts::ReportWords::Total).str() + (of.empty() ? "" : " ") + std::string(of));
  PrintBlock(report, sold);
  report.rule(blackRule);
}

// The fiscal year in which the period begins. If the company has none for this date, the period itself.
DateRange FiscalYearOf(const RcVc &spec) {
  const DateRange year = GetFiscalYearDates(spec.sStartDate);
  return year.first.empty() ? DateRange{spec.sStartDate, spec.sEndDate} : year;
}

void PrintSalesAndStock(Report &report, const RcVc &spec) {
  const bool byGroup = !spec.SelText3.empty(), onlySold = spec.Opt31;
  const auto [first, last] = FiscalYearOf(spec);
  const ItemSalesInPeriod inPeriod(spec.sStartDate, spec.sEndDate, spec.SelCode1), inYear(first, last, spec.SelCode1);
  const auto days = [](const tLongDate &from, const tLongDate &to) {
    return FieldValue(from).shown().str() + " : " + FieldValue(to).shown().str();
  };
  report.line().right(periodPlace, days(spec.sStartDate, spec.sEndDate)).right(yearPlace, days(first, last));
  report.rule();

  Sold all;
  ForBuyers(spec, [&](const CustCatVc *category) {
    const SoldItems period = SoldTo(category, inPeriod, spec), year = SoldTo(category, inYear, spec);
    std::optional<Str<5>> part; // the category or item group that is being summed
    Sold ofPart;
    const auto endPart = [&] {
      // Prints the sum and sets it back to zero for the next part. Before the first part there is
      // nothing to print. `part` itself keeps its value, so the caller must set the new one.
      if (part) PrintSum(report, *part, std::exchange(ofPart, {}));
    };
    ForItems(ItemsAskedFor(spec, byGroup), [&](Record<ItemVc> &item) {
      // Without statistics for these buyers the item is left out, even if unsold items were asked
      // for. The test also protects the calls of `at` below, which throw if the key is missing.
      if (!period.contains(item->Code.str()) || !year.contains(item->Code.str())) return;
      const Sold sold{period.at(item->Code.str()), year.at(item->Code.str())};
      // Sales in either the period or the year are enough to keep the item.
      if (onlySold && IsNothing(sold.period) && IsNothing(sold.year)) return;
      // The category's heading waits for its first printed item. A category without one gets
      // neither heading nor sum, because `part` stays unset.
      if (category && !part) {
        report.keepTogether(6);
        report.line().at(0, category->Code, LinkOf(*category)).at(75, category->Name);
        report.rule();
        part = category->Code;
      }
      // An unset `part` differs from every group, even from an empty one, so the first item also
      // begins a group. This relies on the items being sorted by group; otherwise a group would be
      // summed in several pieces.
      if (!category && byGroup && part != item->Group) endPart(), part = item->Group;
      report.keepTogether(5);
      report.line().at(0, item->Code, LinkOf(item)).at(75, item->Name);
      PrintBlock(report, sold, &*item);
      report.rule();
      ofPart += sold;
      all += sold;
    });
    // A sum is otherwise printed only when the next group begins, so the last group, or the
    // category, is ended here.
    endPart();
  });
  PrintSum(report, {}, all);
}

} // namespace

void ItemSalesReport(const RcVc &spec) {
  Report report(Title);
  spec.RepVariant ? PrintSalesAndStock(report, spec) : PrintSales(report, spec);
}
