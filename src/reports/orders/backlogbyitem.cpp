// Open orders by item. Report 120 sums the quantities to deliver, by customer category or item group. Report 54 lists
// the open orders for each component of the items' recipes.
#include "ledger/money/vat.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/toinvoice.h"
#include "registers/CustCatVc.h"
#include "registers/CustVc.h"
#include "registers/ItemGroupVc.h"
#include "registers/RecipeVc.h"
#include "reports/links.h"
#include "reports/orders/backlog.h"
#include "reports/orders/door.h"
#include "reports/walks.h"
#include "texts/InvoiceJournal.h"
#include "texts/OrderStatus.h"
#include "texts/ReportWords.h"

#include <set>

using namespace texts::OrderStatus;
using namespace texts::ReportWords;

namespace {

using AsInKeys = decltype([](const std::string &a, const std::string &b) { return PStrCompare(a, b) < 0; });
template <class Value> using ByCode = std::map<std::string, Value, AsInKeys>;

// The code of the item group or customer category to which an order row belongs. Empty if there is no record with the
// code.
std::string GroupOf(const OrderVc &order, const OrderVc::Row &row, bool ofItem) {
  return (ofItem ? Find<ItemGroupVc>(Find<ItemVc>(row.ArtCode)->Group)->Code.str()
                 : Find<CustCatVc>(Find<CustVc>(order.CustCode)->CustCat)->Code.str());
}

// ---- by component -------------------------------------------------------------------------------------------------------

struct Use {
  std::int32_t order;
  Recid id;
  tLongDate date;
  Str<10> planned;
  Str<5> currency;
  bool inclVat;
  OrderVc::Row row;
};

ByCode<std::vector<Use>> UsesOfComponents(RcVc spec) {
  const bool inQuantities = spec.Opt11;
  spec.SelCode2.clear(); // in this report SelCode2 selects components, not ordered items
  ByCode<std::vector<Use>> uses;
  ForOpenOrders(spec, [&](Record<OrderVc> &order) {
    if (!HasAskedStatus(*order, spec)) return;
    for (const OrderVc::Row &row : order.rows()) {
      const bool isOpen = inQuantities ? row.Quant > row.ShipQty : !LeftOfOrder(row).isZero();
      if (row.Recipe.empty() || row.Quant.isBlank() || !isOpen) continue;
      const auto recipe = Find<RecipeVc>(row.Recipe);
      std::set<std::string> components;
      for (const RecipeVc::Row &part : recipe.rows())
        if (!part.UseQty.isZero() && components.insert(part.ItemCode.str()).second)
          uses[part.ItemCode.str()].push_back(
              {order->SerNr, order.id, order->OrdDate, order->PlanDel, order->CurncyCode, order->InclVAT != 0, row});
    }
  });
  return uses;
}

void PrintStock(Report &report, const ItemVc &item) {
  const ItemStatusVc level = GetStockLevel(item.Code);
  report.keepTogether(9);
  Table table(report, {col::Text(Item, 0), col::Name(0, 80, 260), col::Figure(InStock, 340, ftDec3),
                       col::Figure(Reserved, 410, ftDec3), col::Figure(OnOrder, 480, ftDec3)});
  table.headings();
  table.line(
      {{item.Code, LinkOf(item)}, item.Name, level.InStock - level.InShipments, level.Reserved, level.OnPurchase});
  report.line(10);
}

void PrintUses(Report &report, std::span<const Use> uses, bool inQuantities) {
  const bool inValues = !inQuantities;
  Table table(report,
              {col::Text(Order, 0), col::Text(Date, 45), col::Text(Planned, 100), col::Text(Item, 155),
               col::Sum(Ordered, 270, ftDec3).only(inQuantities), col::Sum(Delivered, 340, ftDec3).only(inQuantities),
               col::Sum(ToDeliver, 410, ftDec3).only(inQuantities), col::Figure(UnitCost, 480).only(inQuantities),
               col::Sum(ToInvoice, 270, ftDec3).only(inValues), col::Figure(Price, 380, ftDec23).only(inValues),
               col::Sum(Value, 450).only(inValues), col::Currency(0, 480).only(inValues)});
  table.headings(false);
  for (const auto &[order, id, date, planned, currency, inclVat, row] : uses) {
    const m4val open = LeftOfOrder(row);
    table.line({{order, {Link::order, id}},
                date,
                planned,
                {row.ArtCode, links::item},
                row.Quant,
                row.ShipQty,
                row.Quant - row.ShipQty,
                row.RowCost,
                open,
                AmountLessVat(row.VATCode, row.Price, inclVat),
                AmountLessVat(row.VATCode, SumToInvoice(row, open), inclVat),
                currency});
  }
  table.subtotal();
  report.line();
}

} // namespace

void OrderStatusByComponent(const RcVc &spec) {
  Report report(Title);
  const auto uses = UsesOfComponents(spec);
  const ListOrder order = spec.SelText3.empty() ? ListOrder::byCode : ListOrder::byGroup;
  ForItems({.codes = spec.SelCode2, .groups = spec.SelText3, .order = order}, [&](Record<ItemVc> &item) {
    const auto found = uses.find(item->Code.str());
    if (found == uses.end()) return;
    PrintStock(report, *item);
    PrintUses(report, found->second, spec.Opt11);
  });
}

// Lists the orders first, then the sums of what they have to deliver.
void BacklogByGroup(const RcVc &spec) {
  const bool byItemGroup = spec.RepVariant == 1;
  ByCode<ByCode<m4val>> toDeliver; // by group, then by item

  Report report(TitleByGroup);
  Table orders(report, {col::Text(Order, 0), col::Name(Customer, 100, 480)});
  orders.headings();
  ForOpenOrders(spec, [&](Record<OrderVc> &order) {
    bool counts = false;
    for (const OrderVc::Row &row : order.rows()) {
      if (row.Quant.isBlank() || !IsAsked(row.ArtCode, spec.SelCode2) || !IsOfGroups(row.ArtCode, spec.SelText3))
        continue;
      toDeliver[GroupOf(*order, row, byItemGroup)][row.ArtCode.str()] += row.Quant - row.ShipQty;
      counts = true;
    }
    if (counts) orders.line({{order->SerNr, {Link::order, order.id}}, order->Addr0});
  });
  report.line();

  Table table(report, {col::Text(Item, 20), col::Name(texts::InvoiceJournal::Text, 100, 400),
                       col::Figure(ToDeliver, 480, ftDec3)});
  table.headings();
  for (const auto &[group, items] : toDeliver) {
    const str255 name = byItemGroup ? Find<ItemGroupVc>(group)->Name.view() : Find<CustCatVc>(group)->Name.view();
    table.group({.key = group, .name = name});
    for (const auto &[item, quantity] : items) table.line({{item, links::item}, Find<ItemVc>(item)->Name, quantity});
  }
  table.total();
}
