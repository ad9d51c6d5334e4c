// Reports 58 and 97: what the orders of the period are worth, without VAT and in home currency.
#include "ledger/books/objects.h"
#include "ledger/records/periods.h"
#include "modules/sales/documentdata.h"
#include "registers/ObjectVc.h"
#include "reports/links.h"
#include "reports/orders/door.h"
#include "reports/table.h"
#include "reports/walks.h"
#include "reports/wholedocument.h"
#include "texts/OrderValuesAndMargins.h"
#include "texts/OrdersPerObject.h"

#include <map>

namespace {

// VAT is taken off first, in the currency of the order, and the exchange rate is applied to the
// result.
m4val HomeValue(const OrderVc &order) { return MultiplyByRate(ValueWithoutVat(order), order.ExchRate); }

// Prints one order as two lines of head, its item rows and, under a rule, its sum. The margin
// comes from the caller, which needs it for the total as well.
void PrintInDetail(Report &report, const Record<OrderVc> &order, const m4val &margin) {
  // Asks for room for the two head lines and one row, so that a head does not stand at the foot of
  // a page without its rows.
  report.keepTogether(2 + Table::roomForLine);
  report.line().at(0, order->SerNr, {Link::order, order.id}).at(130, order->OrdDate).at(200, order->CustOrdNr);
  report.line().at(50, order->CustCode, links::customer).at(200, order->Addr0);
  Table rows(report, {col::Text(0, 20), col::Figure(0, 124, ftDec3), col::Name(0, 130, 320), col::Sum(0, 380),
                      col::Sum(0, 480)});
  // A row whose sum is blank keeps it blank instead of passing it through NetOf().
  for (const OrderVc::Row &row : order.rows())
    if (row.RowKind == SalesRow::item)
      rows.line({{row.ArtCode, links::item},
                 row.Quant,
                 row.Spec,
                 row.Sum.isBlank() ? row.Sum : NetOf(*order, row),
                 row.Margin});
  report.rule(320, 480);
  rows.uncounted({{}, {}, order->Objects, HomeValue(*order), margin});
  report.line(10);
}

struct Tally {
  // The value begins blank, so that an object without orders in the period shows no amount rather
  // than a zero.
  m4val value = m4val::blank(), orders;
  void add(const m4val &more) { value += more, orders += 1; }
};

str255 Between(const tLongDate &first, const tLongDate &last) {
  return DateToText(first).str() + " - " + DateToText(last).str();
}

} // namespace

void OrderValuesAndMargins(const RcVc &spec) {
  using namespace texts::OrderValuesAndMargins;
  const bool detailed = spec.RepVariant == 1;

  Report report(Title);
  // The name has no column in the detailed layout, where PrintInDetail() prints the customer, and
  // the date moves to 130 to stand over the date printed there.
  Table table(report, {col::Text(No, 0), col::Text(Date, detailed ? 130 : 60),
                       col::Name(Customer, 140, 320).only(!detailed), col::Sum(Value, 380), col::Sum(Margin, 480)});
  table.headings();
  ForDocuments(spec, OrderVc::By::OrdDate, [&](Record<OrderVc> &order) {
    if (!IsAsked(order->CustCode, spec.SelText2) || !IsAsked(order->SalesMan, spec.SelText5)) return;
    if (!MatchObjectList(spec.SelText4, order->Objects)) return;
    m4val margin;
    for (const OrderVc::Row &row : order.rows()) margin += row.Margin;
    if (!detailed)
      return table.line(
          {{order->SerNr, {Link::order, order.id}}, order->OrdDate, order->Addr0, HomeValue(*order), margin});
    PrintInDetail(report, order, margin);
    // The order is already printed, so only its figures are taken in for the total. The empty cell
    // for the name stays, although that column is not shown, to keep value and margin in their
    // places.
    table.count({{}, {}, {}, HomeValue(*order), margin});
  });
  table.total(Total);
}

// Sums the orders by object (cost centre, project), for the period and for its fiscal year so far. An order with
// several objects is added to each of them.
void OrdersPerObject(const RcVc &spec) {
  using namespace texts::OrdersPerObject;
  // A copy with an earlier start drives the walk, while `spec` keeps the period itself for
  // IsInPeriod(). If no start of a fiscal year is found, both spans are the same.
  RcVc year = spec;
  if (const tLongDate start = GetFiscalYearDates(spec.sStartDate).first; !start.empty()) year.sStartDate = start;
  struct Tallies {
    Tally period, year;
  };
  std::vector<std::string> objects; // in the order in which the orders name them
  std::map<std::string, Tallies> tallies;

  Report report(Title);
  // One walk over the longer span fills both tallies. For a period of March in a fiscal year from
  // January, an order of 10 February counts only for the year and one of 5 March for both.
  ForDocuments(year, OrderVc::By::OrdDate, [&](Record<OrderVc> &order) {
    for (const Str<20> &object : ObjectsIn(order->Objects)) {
      if (!IsAsked(object, spec.SelText4)) continue;
      // This test must come before `tallies[...]`, which creates the entry: after it the object
      // would never be added to `objects` and so never printed.
      if (!tallies.contains(object.str())) objects.push_back(object.str());
      Tallies &tally = tallies[object.str()];
      tally.year.add(HomeValue(*order));
      if (IsInPeriod(order->OrdDate, spec)) tally.period.add(HomeValue(*order));
    }
  });

  report.line().right(310, Between(spec.sStartDate, spec.sEndDate)).right(480, Between(year.sStartDate, spec.sEndDate));
  // The averages reach their figures by column number, counted from 0: value 2 and orders 3 for
  // the period, 5 and 6 for the year. A column put in before them shifts these numbers.
  Table table(report, {col::Text(Object, 0), col::Name(0, 55, 150), col::Sum(Value, 215), col::Sum(Orders, 255, ftDec0),
                       col::Worked(Average, 310, [](col::Figures of) { return of[2] / of[3]; }), col::Sum(Value, 385),
                       col::Sum(Orders, 425, ftDec0),
                       col::Worked(Average, 480, [](col::Figures of) { return of[5] / of[6]; })});
  table.headings();
  for (const std::string &object : objects) {
    const auto &[period, soFar] = tallies[object];
    table.line({object, Find<ObjectVc>(object)->Name, period.value, period.orders, {}, soFar.value, soFar.orders});
  }
  table.total();
}
