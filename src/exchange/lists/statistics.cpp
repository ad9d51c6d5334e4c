// Sales in home currency, with a column for each month: by customer (export 134), by item (135), and by item for each
// customer (154).
#include "modules/sales/statistics.h"
#include "exchange/lists/door.h"
#include "exchange/months.h"
#include "exchange/text/fieldlines.h"
#include "registers/CustItemStatVc.h"
#include "registers/CustStatVc.h"
#include "registers/CustVc.h"
#include "registers/ItemStatVc.h"
#include "registers/ItemVc.h"
#include "reports/walks.h"

namespace {

using Months = std::vector<DateRange>;
using MonthlySales = std::vector<ItemFigures>;

void Add(ItemFigures &sum, const ItemFigures &more) {
  sum.quantity += more.quantity;
  sum.sales += more.sales;
  sum.margin += more.margin;
}

// Adds to what `sums` already holds. An empty `sums` first gets a zero entry for each month, while
// existing entries are kept, so the caller decides whether several items are added up or each
// starts afresh.
void AddSales(MonthlySales &sums, const Months &months, std::string_view item, std::string_view customer = {}) {
  sums.resize(months.size());
  for (std::size_t i = 0; i < months.size(); i++)
    Add(sums[i], StatisticsOfItem(item, months[i].first, months[i].last, customer));
}

void WriteSales(const CustVc &customer, std::string_view item, const MonthlySales &sales) {
  ItemFigures total;
  for (const ItemFigures &month : sales) Add(total, month);
  // The total is computed before anything is written, because a line whose total has no quantity,
  // sales or margin is left out altogether.
  if (total == ItemFigures()) return;
  // The empty third field keeps the name and code of the item in columns four and five.
  WriteFields({customer.Code, customer.Name, "", Find<ItemVc>(item)->Name, item});
  for (const ItemFigures &month : sales) WriteFields({month.quantity, month.sales, month.margin});
  WriteLine({total.quantity, total.sales, total.margin});
}

} // namespace

void ExportCustomerStatistics(const RcVc &spec) {
  const Months months = MonthsOf(ClosedPeriodOf(spec));
  for (auto &customer : Walk<CustStatVc>().within(SplitRange(spec.SelText1)).breakable()) {
    RepFieldValue(customer->CustCode);
    for (const auto &[first, last] : months) RepFieldValue(StatisticsOfCustomer(customer->CustCode, first, last).sales);
    RepLineFeedOne();
    ShowExported(customer->CustCode);
  }
}

void ExportItemStatistics(const RcVc &spec) {
  const Months months = MonthsOf(ClosedPeriodOf(spec));
  for (auto &item : Walk<ItemStatVc>().within(SplitRange(spec.SelText1)).breakable()) {
    // Declared inside the loop, so that each item starts from zero.
    MonthlySales sales;
    AddSales(sales, months, item->ArtCode);
    RepFieldValue(item->ArtCode);
    // All quantities come before all sales: two months give code, quantity 1, quantity 2, sales 1,
    // sales 2. `WriteSales` instead keeps the three figures of a month together.
    for (const ItemFigures &month : sales) RepFieldValue(month.quantity);
    for (const ItemFigures &month : sales) RepFieldValue(month.sales);
    RepLineFeedOne();
    ShowExported(item->ArtCode);
  }
}

void ExportSalesStatistics(const RcVc &spec) {
  // With variant 0, a customer gets one line for all items together, otherwise a line for each
  // item.
  const bool byItem = spec.RepVariant != 0;
  const Months months = MonthsOf(ClosedPeriodOf(spec));
  ForCustomers({.codes = spec.SelText1}, [&](Record<CustVc> &customer) {
    MonthlySales sales;
    for (auto &bought : Walk<CustItemStatVc>(customer->Code).within(SplitRange(spec.SelText2)).breakable()) {
      AddSales(sales, months, bought->ArtCode, customer->Code);
      // Emptying `sales` after each line keeps the figures of one item out of the next item's
      // line. Without `byItem`, the sums keep growing until the customer's single line is written
      // below.
      if (byItem) WriteSales(*customer, bought->ArtCode, std::exchange(sales, {}));
    }
    // For a customer without bought items, `sales` is empty and its total zero, so no line is
    // written.
    if (!byItem) WriteSales(*customer, {}, sales);
    ShowExported(customer->Code);
  });
}
