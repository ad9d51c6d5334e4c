// Sales by customer. Report 14 shows them with the margin, report 176 for the tax office, and report 168 item by item
// in two periods.
#include "texts/CustomerSales.h"
#include "core/needs.h"
#include "modules/sales/statistics.h"
#include "output/codelists.h"
#include "registers/CustItemStatVc.h"
#include "registers/CustVc.h"
#include "reports/links.h"
#include "reports/period.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/CustomerSalesAndMargin.h"
#include "texts/ItemReports.h"
#include "texts/SalesStatisticsTwoPeriods.h"
#include "windows/jobs/specifications.h"

#include <algorithm>

namespace {

AskedPartners CustomersOf(std::string_view codes, std::string_view categories) {
  return {
      .codes = codes, .categories = categories, .order = categories.empty() ? ListOrder::byCode : ListOrder::byGroup};
}

// The sales of one item to the customer, or of all items if `item` is empty.
ItemFigures SalesTo(const CustVc &customer, std::string_view item, const RcVc &spec) {
  if (!item.empty()) return StatisticsOfItem(item, spec.sStartDate, LastDayOf(spec), customer.Code);
  const CustomerFigures figures = StatisticsOfCustomer(customer.Code, spec.sStartDate, LastDayOf(spec));
  return {.sales = figures.sales, .margin = figures.margin};
}

// All items that the customer has ever bought, sorted by group if the user selected item groups.
std::vector<Record<ItemVc>> ItemsBoughtBy(const CustVc &customer, std::string_view codes, std::string_view groups) {
  std::vector<Record<ItemVc>> items;
  for (auto &statistics : Walk<CustItemStatVc>(customer.Code).within(SplitRange(codes)).breakable())
    if (auto item = Find<ItemVc>(statistics->ArtCode); item && IsInRange(item->Group, groups))
      items.push_back(std::move(item));
  if (!groups.empty())
    std::ranges::stable_sort(items, [](const auto &a, const auto &b) { return PStrCompare(a->Group, b->Group) < 0; });
  return items;
}

} // namespace

void CustomerSalesAndMargin(const RcVc &spec) {
  using namespace texts::CustomerSalesAndMargin;
  const std::string_view item = spec.SelText2, categories = spec.SelText3, salesperson = spec.SelText5;
  const m4val leastSales = spec.RcAmount1, leastMargin = spec.RcAmount2;
  const CodeList classes = ParseCodeList(spec.SelText7);
  const bool withTotal = spec.RepVariant, withMargins = !IsSmallEdition();
  const auto isBelow = [](const m4val &amount, const m4val &least) { return !least.isBlank() && amount < least; };

  Report report(Title);
  const auto percent = [](col::Figures of) { return PercentOf(of[2], of[4]); };
  Table table(report, {col::Text(texts::CustomerSales::Customer, 0), col::Name(texts::ItemReports::Name, 65, 240),
                       col::Sum(Margin, 320).only(withMargins),
                       col::Worked(MarginPercent, 390, percent, ftDec1).only(withMargins), col::Sum(Sales, 480)});
  table.headings();
  ForCustomers(CustomersOf(spec.SelText1, categories), [&](Record<CustVc> &customer) {
    if (!IsAsked(customer->SalesMan, salesperson) || !CodeListContainsAll(classes, customer->Classes)) return;
    const auto [quantity, sales, margin] = SalesTo(*customer, item, spec);
    if (isBelow(sales, leastSales) || isBelow(margin, leastMargin)) return;
    if (sales.isZero() && margin.isZero() && leastSales.isZero() && leastMargin.isZero()) return;
    if (!categories.empty()) InCategory(table, customer->CustCat);
    table.line({{customer->Code, LinkOf(customer)}, customer->Name, margin, {}, sales});
  });
  withTotal ? table.total() : table.endGroups();
}

void CustomerSales(const RcVc &spec) {
  using namespace texts::CustomerSales;
  const std::array<bool, 3> ofSalesKind = {bool(spec.Opt2), bool(spec.Opt3), bool(spec.Opt4)};
  const CodeList classes = ParseCodeList(spec.SelText7);

  Report report(Title, spec.SelText2);
  Table table(report, {col::Text(Country, 0), col::Text(Customer, 50), col::Name(0, 110, 295), col::Text(VATRegNo, 300),
                       col::Sum(Sales, 480)});
  table.headings();
  ForCustomers({.codes = spec.SelText1}, [&](Record<CustVc> &customer) {
    const std::size_t kind = customer->SalesKind;
    if ((kind >= ofSalesKind.size() || ofSalesKind[kind]) && CodeListContainsAll(classes, customer->Classes))
      table.line(
          {customer->Country, customer->Code, customer->Name, customer->VATNr, SalesTo(*customer, {}, spec).sales});
  });
  table.total();
}

// The second period is usually the earlier one, so its columns come first.
void SalesOfTwoPeriods(const RcVc &spec) {
  using namespace texts::SalesStatisticsTwoPeriods;
  const std::string_view items = spec.SelText2, groups = spec.SelText3, categories = spec.SelText4;
  tLongDate secondFrom, secondTo;
  const str255 secondDays = GetPeriodDates(spec.SelText7, secondFrom, secondTo);
  const ItemSalesInPeriod inFirst(spec.sStartDate, spec.sEndDate), inSecond(secondFrom, secondTo);

  Report report(Title);
  Table periods(report, {col::Figure(SecondPeriod, 260), col::Figure(FirstPeriod, 370), col::Figure(Difference, 480)});
  Table table(report, {col::Text(Item, 0), col::Name(Name, 55, 155), col::Sum(Quantity, 198, ftDec3),
                       col::Sum(Sales, 260), col::Sum(Quantity, 308, ftDec3), col::Sum(Sales, 370),
                       col::Worked(
                           Quantity, 418, [](col::Figures of) { return of[4] - of[2]; }, ftDec3),
                       col::Worked(Sales, 480, [](col::Figures of) { return of[5] - of[3]; })});
  periods.headings(false);
  periods.line({secondDays, spec.Period2Str});
  table.headings();
  const int level = !categories.empty();
  ForCustomers(CustomersOf(spec.SelText1, categories), [&](Record<CustVc> &customer) {
    for (const auto &item : ItemsBoughtBy(*customer, items, groups)) {
      const ItemFigures first = inFirst.of(item->Code, customer->Code),
                        second = inSecond.of(item->Code, customer->Code);
      if (first.sales.isZero() && second.sales.isZero() && first.quantity.isZero() && second.quantity.isZero())
        continue;
      if (!categories.empty()) InCategory(table, customer->CustCat);
      table.group({.key = customer->Code, .name = customer->Name, .level = level});
      if (!groups.empty()) InItemGroup(table, item->Group, {.level = level + 1, .summed = false});
      table.line({{item->Code, LinkOf(item)}, item->Name, second.quantity, second.sales, first.quantity, first.sales});
    }
  });
  table.total();
}
