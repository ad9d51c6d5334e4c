// Report 177: for each item, the quantity that was ordered by customers and not yet invoiced, with its value in home
// currency and without VAT.
#include "ledger/money/amounts.h"
#include "ledger/money/prices.h"
#include "ledger/money/totals.h"
#include "ledger/money/vat.h"
#include "ledger/stock/toinvoice.h"
#include "reports/links.h"
#include "reports/stock/door.h"
#include "reports/stock/items.h"
#include "texts/ItemReports.h"
#include "texts/OrderBacklogByItem.h"
#include "texts/StockList.h"

#include <map>

namespace words = texts::ItemReports;

namespace {

// Adds up what is still open in the orders by item code, then walks the items in the order asked
// for and prints those with a backlog. The orders are therefore read once, and the selection of
// items takes effect only when the lines are printed. The value is first converted to home
// currency and then reduced by the VAT that it includes.
struct Backlog {
  m4val quantity, value;
  m4val cost; // calculated with the unit costs in the orders
};

// The backlog by item, from all orders that are not fully delivered.
std::map<std::string, Backlog> BacklogOfItems(const RcVc &spec) {
  const bool atOrderDate = spec.Opt7;
  std::map<std::string, Backlog> items;
  for (auto &order : Walk(OrderVc::By::ShipFlag, std::int16_t{0}).breakable()) {
    if (!IsInPeriod(order->OrdDate, spec)) continue;
    // The rate of the order's own date or of today, as the user chose.
    const m4val rate = GetExchangeRate(order->CurncyCode, atOrderDate ? order->OrdDate : Today());
    for (const OrderVc::Row &row : order.rows()) {
      // Rows that are not for items, and rows with nothing left, must not create an entry in the
      // map, because each entry becomes a line.
      const m4val open = LeftOfOrder(row);
      if (row.RowKind != SalesRow::item || open.isZero()) continue;
      Backlog &backlog = items[row.ArtCode.str()];
      backlog.quantity += open;
      backlog.value += AmountLessVat(row.VATCode, MultiplyByRate(SumToInvoice(row, open), rate), order->InclVAT);
      backlog.cost += CostOf(open, row);
    }
  }
  return items;
}

} // namespace

void OrderBacklogByItem(RcVc &spec) {
  using namespace texts::OrderBacklogByItem;
  const bool groupsOnly = spec.Opt31, costOfOrders = spec.Opt8;
  // Must come before ItemsAskedFor, which reads the sort order from Opt3. Group sums need items
  // sorted by group.
  if (groupsOnly) spec.Opt3 = static_cast<std::int16_t>(ListOrder::byGroup);
  const AskedItems asked = ItemsAskedFor(spec);
  const auto backlogs = BacklogOfItems(spec);

  Report report(Title);
  Table table(report, {col::Text(groupsOnly ? words::Group : words::Item, 0), col::Name(words::Name, 90, 245),
                       col::Text(words::Unit, 250).only(!groupsOnly), col::Sum(Quantity, 335, ftDec3),
                       col::Sum(texts::StockList::Cost, 408), col::Sum(texts::StockList::Value, 480)});
  table.headings();
  table.groupsOnly(groupsOnly);
  ForItems(asked, [&](Record<ItemVc> &item) {
    const auto found = backlogs.find(item->Code.str());
    // Skipped before InItemGroup is called, so a group without a backlog gets no heading.
    if (found == backlogs.end()) return;
    const auto &[quantity, value, cost] = found->second;
    if (asked.order == ListOrder::byGroup) InItemGroup(table, item->Group);
    // The cost is either the one added up from the orders or the open quantity at the item's
    // present full cost: 4 pieces at 25 give 100.
    table.line({{item->Code, LinkOf(item)},
                item->Name,
                item->Unit,
                quantity,
                costOfOrders ? cost : quantity * FullCostOf(*item),
                value});
  });
  table.total();
}
