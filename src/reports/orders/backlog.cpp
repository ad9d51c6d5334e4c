#include "reports/orders/backlog.h"

#include "modules/sales/orders.h"
#include "registers/ItemVc.h"
#include "reports/asked.h"
#include "reports/links.h"
#include "texts/InvoiceJournal.h"
#include "texts/OrderStatus.h"
#include "texts/OrdersToInvoice.h"
#include "texts/ReportWords.h"

using namespace texts::OrderStatus;
using namespace texts::ReportWords;
namespace words = texts::InvoiceJournal;

namespace {

enum Variant { overview, detailed, linePerRow };
bool InQuantities(const RcVc &spec) { return spec.Opt11; }

// The margin is always in home currency, the value in the order's currency.
col::Column MarginColumn(const Backlog::Layout &layout) {
  return col::Sum(texts::OrdersToInvoice::Margin, 385).only(layout.margin);
}

std::vector<col::Column> ValueColumns(const Backlog::Layout &layout) {
  return {col::Text(words::Item, 20),
          col::Figure(layout.open, 124, ftDec3),
          col::Name(words::Text, 130, layout.margin ? 250 : 300),
          col::Figure(Price, layout.margin ? 300 : 350, ftDec23),
          col::Figure(words::Discount, layout.margin ? 330 : 380, ftDec1),
          MarginColumn(layout),
          col::Sum(Value, documentSumColumn),
          col::Currency(0, 480)};
}

std::vector<col::Column> QuantityColumns(const Backlog::Layout &layout) {
  return {col::Text(words::Item, 20),          col::Name(words::Text, 104, 250),
          col::Figure(Ordered, 300, ftDec3),   col::Figure(layout.delivered, 360, ftDec3),
          col::Figure(ToDeliver, 420, ftDec3), col::Figure(Invoiced, 480, ftDec3).only(layout.invoiced)};
}

std::vector<col::Column> RowColumns(const Backlog::Layout &layout, bool inQuantities) {
  std::vector columns = {col::Text(Order, 0), col::Text(Date, 45), col::Text(Planned, 100), col::Text(Item, 155)};
  if (inQuantities)
    columns.insert(columns.end(),
                   {col::Sum(Ordered, 270, ftDec3), col::Sum(layout.delivered, 340, ftDec3),
                    col::Sum(ToDeliver, 410, ftDec3), col::Sum(ToInvoice, 480, ftDec3).only(layout.invoiced)});
  else
    columns.insert(columns.end(),
                   {col::Sum(layout.open, 270, ftDec3), col::Figure(Price, layout.margin ? 325 : 380, ftDec23),
                    MarginColumn(layout), col::Sum(Value, documentSumColumn), col::Currency(0, 480)});
  return columns;
}

std::vector<col::Column> ColumnsOf(const RcVc &spec, const Backlog::Layout &layout) {
  if (spec.RepVariant == linePerRow) return RowColumns(layout, InQuantities(spec));
  if (spec.RepVariant == detailed) return InQuantities(spec) ? QuantityColumns(layout) : ValueColumns(layout);
  return {col::Text(Order, 0),
          col::Text(Date, 60),
          col::Name(layout.partner, 120, layout.objects ? 295 : 325),
          col::Name(Objects, 300, 385).only(layout.objects),
          MarginColumn(layout),
          col::Sum(Value, documentSumColumn),
          col::Currency(0, 480)};
}

} // namespace

bool IsOfGroups(std::string_view item, std::string_view groups) {
  if (groups.empty()) return true;
  const auto found = Find<ItemVc>(item);
  return found && IsInRange(found->Group, groups);
}

bool HasAskedStatus(const OrderVc &order, const RcVc &spec) {
  const bool toDeliver = spec.Opt3, partlyDelivered = spec.Opt4, toInvoice = spec.Opt5;
  const bool isBegun = order.DelivState != DelivState::nothingDelivered;
  return (!order.ShipFlag && (toDeliver || (partlyDelivered && isBegun))) ||
         (toInvoice && order.DelivState != DelivState::allInvoiced);
}

Backlog::Backlog(const RcVc &spec, const Layout &layout)
    : spec_(spec), layout_(layout), report_(layout.title), table_(report_, ColumnsOf(spec, layout)) {
  if (spec.RepVariant == detailed) PrintHeadHeadings(report_, {.reference = Planned});
  table_.headings();
}

void Backlog::add(OpenOrder order) {
  const auto isOfOtherGroup = [&](const OpenRow &row) { return !IsOfGroups(row.item, spec_.SelText3); };
  if (!spec_.SelText3.empty() && std::ranges::all_of(order.rows, isOfOtherGroup)) return;
  if (spec_.RepVariant == linePerRow || spec_.Opt83) std::erase_if(order.rows, isOfOtherGroup);
  if (spec_.RepVariant == linePerRow) return printRows(order);
  if (spec_.RepVariant != detailed) return printLine(order);

  if (layout_.onlyOpenInBlocks) std::erase_if(order.rows, [](const OpenRow &row) { return row.open.isZero(); });
  order.head.reference = order.planned;
  PrintHead(report_, order.head);
  InQuantities(spec_) ? printQuantities(order) : printValues(order);
  report_.endsHere();
  report_.line(10);
}

void Backlog::total() { table_.total(); }

void Backlog::printLine(const OpenOrder &order) {
  m4val value, margin;
  for (const OpenRow &row : order.rows) value += row.value, margin += row.margin;
  const DocumentHead &head = order.head;
  table_.line({{head.number, head.link}, head.date, head.name, order.objects, margin, value, order.currency});
}

void Backlog::printValues(const OpenOrder &order) {
  for (const OpenRow &row : order.rows)
    if (row.ordered.isBlank())
      table_.uncounted({{row.item, links::item}, {}, row.text});
    else
      table_.line({{row.item, links::item},
                   row.open,
                   row.text,
                   row.price,
                   row.discount,
                   row.margin,
                   row.value,
                   order.currency});
  table_.subtotal();
}

void Backlog::printQuantities(const OpenOrder &order) {
  for (const OpenRow &row : order.rows) {
    const m4val left = row.ordered.isBlank() ? row.ordered : row.ordered - row.delivered;
    table_.line({{row.item, links::item}, row.text, row.ordered, row.delivered, left, row.invoiced});
  }
}

void Backlog::printRows(const OpenOrder &order) {
  const DocumentHead &head = order.head;
  const Table::Cell number = {head.number, head.link};
  for (const OpenRow &row : order.rows) {
    if (row.ordered.isBlank() || !IsAsked(row.item, spec_.SelCode2)) continue;
    const m4val left = row.ordered - row.delivered;
    if (layout_.onlyOpenInList && row.open.isZero() && (!InQuantities(spec_) || left.isZero())) continue;
    if (InQuantities(spec_))
      table_.line(
          {number, head.date, order.planned, {row.item, links::item}, row.ordered, row.delivered, left, row.toInvoice});
    else
      table_.line({number,
                   head.date,
                   order.planned,
                   {row.item, links::item},
                   row.open,
                   row.price,
                   row.margin,
                   row.value,
                   order.currency});
  }
}
