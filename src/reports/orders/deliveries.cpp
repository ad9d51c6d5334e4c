// Report 7: the deliveries of the period, with the cost of their goods. Report 111: these deliveries with the prices
// that the customers pay.
#include "reports/orders/deliveries.h"

#include "ledger/books/objects.h"
#include "ledger/stock/deliveryvalue.h"
#include "reports/links.h"
#include "reports/orders/door.h"
#include "reports/walks.h"
#include "texts/Deliveries.h"
#include "texts/DeliveryValues.h"
#include "texts/Documents.h"
#include "texts/InvoiceJournal.h"
#include "texts/ReportWords.h"

using namespace texts::Deliveries;

namespace {

// Checks all selections but the customer: report 7 has a range of customers, report 111 a single one.
bool IsListed(const ShipVc &shipment, const RcVc &spec) {
  return IsInPeriod(shipment.ShipDate, spec) && IsInRange(shipment.SerNr, spec.SelText1) &&
         IsInRange(shipment.OrderNr, spec.SelRange2) && IsAsked(shipment.DelMode, spec.SelText3) &&
         IsApprovalAsked(shipment.OKFlag, spec);
}

m4val CostOf(const ShipVc &shipment) {
  m4val cost;
  for (const ShipVc::Row &row : RowsOf(shipment)) cost += row.Qty * row.UnitCost;
  return cost;
}

// Prints one line for each delivery, or each delivery in full.
class DeliveryReport {
public:
  DeliveryReport(const RcVc &spec, int title, int amount)
      : report(title),
        lines_(report, {col::Text(Delivery, 0), col::Text(Date, 50), col::Text(Order, 110), col::Text(Customer, 160),
                        col::Name(Name, 220, 385), col::Sum(amount, 450), col::Currency(0, 480)}) {
    if (spec.RepVariant == 1)
      whole_.emplace(report);
    else
      lines_.headings();
  }

  void add(const ShipVc &shipment, const Record<OrderVc> &order, const m4val &amount, std::string_view currency) {
    if (whole_) return whole_->add(shipment);
    lines_.line({{shipment.SerNr, LinkOf(shipment)},
                 shipment.ShipDate,
                 {shipment.OrderNr, {Link::order, order.id}},
                 {shipment.CustCode, links::customer},
                 shipment.Addr0,
                 amount,
                 currency});
    if (!order)
      report.line().label(110, texts::Documents::OrderMissing);
    else if (order->CustCode != shipment.CustCode)
      report.line().label(110, texts::Documents::OrderOfOtherCustomer);
  }
  void total() { whole_ ? whole_->total() : lines_.total(); }

  Report report;

private:
  Table lines_;
  std::optional<WholeDeliveries> whole_;
};

} // namespace

WholeDeliveries::WholeDeliveries(Report &report)
    : report_(report), heads_(report, {col::Text(Delivery, 0), col::Text(Date, 60), col::Text(Order, 130),
                                       col::Text(Customer, 200), col::Name(Name, 300, 480)}),
      rows_(report, {col::Text(texts::InvoiceJournal::Item, 20), col::Name(texts::InvoiceJournal::Text, 120, 295),
                     col::Text(SerialNumber, 300), col::Sum(texts::ReportWords::ToDeliver, 420, ftDec3),
                     col::Sum(texts::ReportWords::Delivered, 480, ftDec3)}) {
  heads_.headings(false);
  rows_.headings();
}

void WholeDeliveries::add(const ShipVc &shipment) {
  report_.keepTogether(8);
  heads_.line({{shipment.SerNr, LinkOf(shipment)},
               shipment.ShipDate,
               {shipment.OrderNr, links::order},
               {shipment.CustCode, links::customer},
               shipment.Addr0});
  if (!shipment.DelMode.empty() || !shipment.Addr1.empty()) heads_.line({{}, shipment.DelMode, {}, {}, shipment.Addr1});
  for (const auto *address : {&shipment.Addr2, &shipment.Addr3})
    if (!address->empty()) heads_.line({{}, {}, {}, {}, *address});
  for (const ShipVc::Row &row : RowsOf(shipment))
    rows_.line({{row.ItemCode, links::item}, row.Spec, row.SerialNr, row.ToShipQty, row.Qty});
  report_.line(10);
}

void WholeDeliveries::total() { rows_.total(); }

void DeliveryList(const RcVc &spec) {
  const bool byCustomer = spec.Opt4;
  DeliveryReport list(spec, Title, Cost);
  std::optional<Str<20>> customer;
  const auto add = [&](Record<ShipVc> &shipment) {
    if (!IsListed(*shipment, spec) || !IsInRange(shipment->CustCode, spec.SelText2)) return;
    if (byCustomer && customer && customer != shipment->CustCode && spec.Media != Medium::window) list.report.newPage();
    customer = shipment->CustCode;
    list.add(*shipment, Find<OrderVc>(shipment->OrderNr), CostOf(*shipment), {});
  };
  if (byCustomer)
    for (auto &shipment : Walk(ShipVc::By::CustCode).within(SplitRange(spec.SelText2)).breakable()) add(shipment);
  else
    ForDocuments(spec, ShipVc::By::ShipDate, add);
  list.total();
}

void DeliveryValues(const RcVc &spec) {
  DeliveryReport list(spec, texts::DeliveryValues::Title, Value);
  ForDocumentsByDate(spec, ShipVc::By::ShipDate, [&](Record<ShipVc> &shipment) {
    if (!IsListed(*shipment, spec) || !IsAsked(shipment->CustCode, spec.SelText2)) return;
    const auto order = Find<OrderVc>(shipment->OrderNr);
    if (MatchObjectList(spec.SelText4, order->Objects) && IsAsked(order->SalesMan, spec.SelCode2))
      list.add(*shipment, order, DeliveryValueAtOrderPrices(*shipment, *order).rows, order->CurncyCode);
  });
  list.total();
}
