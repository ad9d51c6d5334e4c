// The job that invoices what was delivered. All orders of a customer with the same terms get one invoice. Its list of
// sources (InvSourceVc) names the orders.
#include "database/records/locks.h"
#include "definitions/wholetexts.h"
#include "ledger/money/terms.h"
#include "ledger/records/jobs.h"
#include "ledger/stock/goods.h"
#include "ledger/stock/toinvoice.h"
#include "messages/Jobs.h"
#include "messages/Sales.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/jobs.h"
#include "modules/sales/orders.h"
#include "output/closingmessage.h"
#include "registers/ShipVc.h"

#include <map>
#include <set>

namespace {

enum Variant { itemRows, rowForEachAccount };

void AddHeading(InvoiceVc &invoice, const OrderVc &order) {
  for (const InvoiceVc::Row &row : {TextRow(OrderHeading(order)), TextRow()})
    MatRowInsert(InvoiceVc::number, &invoice, 0, &row);
}

void SumUp(InvoiceVc &invoice, SourceRows &sources, const OrderVc &order) {
  SumUpRows(invoice, sources, OrderHeading(order));
  ClearFreight(invoice);
}

// An invoice for several orders gets the terms of the order that was added last.
void TakeLatestTerms(InvoiceVc &invoice, const InvoiceVc &part) {
  const InvoiceVc shared = invoice;
  TakeHeader(part, invoice);
  invoice.Objects = shared.Objects;
  invoice.PRCode = shared.PRCode;
  ApplyPaymentTerms(invoice);
}

bool HasDownPaymentToDeduct(const OrderVc &order) { return order.DownPayInv > order.DownPayDed; }

// Whether the order's exchange rate may be replaced by that of another day. False if the rate was agreed with the
// customer, or if he has made a down payment at this rate.
bool HasOnlyRateOfItsDay(const OrderVc &order) {
  return !HasDownPaymentToDeduct(order) &&
         RateOr100(order.ExchRate) == RateOr100(GetExchangeRate(order.CurncyCode, order.OrdDate));
}

// Gives orders from different days today's exchange rate, so that they can share an invoice. An agreed rate stays.
void ShareRates(std::span<Record<OrderVc>> orders) {
  std::map<std::string, std::set<m4val>> rates; // by currency
  for (const auto &order : orders)
    if (HasOnlyRateOfItsDay(*order)) rates[order->CurncyCode.str()].insert(RateOr100(order->ExchRate));
  for (auto &order : orders)
    if (rates[order->CurncyCode.str()].size() > 1 && HasOnlyRateOfItsDay(*order))
      order->ExchRate = GetExchangeRate(order->CurncyCode, Today());
}

class CustomerInvoices {
public:
  explicit CustomerInvoices(int variant) : variant_(variant) {}

  // An order with a down payment gets an invoice of its own, as only an invoice with the order's number can deduct it.
  void add(const OrderVc &order) {
    auto part = NewRecord<InvoiceVc>();
    if (!CreateInvoiceFromOrder(*part, order)) return;
    if (HasDownPaymentToDeduct(order)) return own_.emplace_back().add(*part);

    SourceRows sources = SourceRowsOf(*part);
    variant_ == itemRows ? AddHeading(*part, order) : SumUp(*part, sources, order);
    part->OrderNr = -1;
    part->UpdStock = 0; // the deliveries have updated the stock
    CollectiveInvoice &collective = InvoiceFor(shared_, *part, part.rows().size(), sources.size());
    collective.add(*part, sources);
    if (variant_ == itemRows) TakeLatestTerms(*collective.invoice, *part);
  }

  // Returns false if an invoice could not be stored. Then the job stops. An order that is too long for any invoice is
  // only skipped.
  bool store() {
    for (auto *invoices : {&shared_, &own_})
      for (CollectiveInvoice &one : *invoices) {
        SumTotals(*one.invoice);
        if (!StoreJobInvoice(one.invoice, one.sources) && one.hasRoomFor(0, 0)) return false;
      }
    return true;
  }

private:
  const int variant_;
  std::vector<CollectiveInvoice> shared_, own_;
};

// ---- what is left out -------------------------------------------------------------------------------------------------

// Whether a draft delivery leads to an invoice once it is approved. False if its goods are already invoiced, or if it
// takes goods back.
bool BringsAnInvoice(const ShipVc &delivery, const OrderVc &order) {
  const auto rows = RowsOf(order);
  return std::ranges::any_of(RowsOf(delivery), [&](const ShipVc::Row &row) {
    const OrderVc::Row *ordered = row.OrdRow >= 0 && row.OrdRow < std::ssize(rows) ? &rows[row.OrdRow] : nullptr;
    return ordered && row.Qty > 0 && ordered->ShipOKQty + row.Qty > ordered->InvoicedQty;
  });
}

// Whether only services are left to deliver. Services need a delivery, too, but as nobody packs them, users may forget
// to enter one.
bool HasOnlyServicesLeft(const OrderVc &order) {
  bool hasServices = false;
  for (const OrderVc::Row &row : RowsOf(order)) {
    if (row.Quant <= row.ShipQty) continue;
    if (IsKeptInStock(row.ArtCode)) return false;
    hasServices |= !row.Sum.isZero() && !LeftOfOrder(row).isZero();
  }
  return hasServices;
}

// PlanDel may have any text. If that is no date, the delivery counts as due.
bool HasDayCome(const Str<10> &planned) {
  const bool isDay = TakesWholeText(ftDate, static_cast<int>(planned.capacity), planned, DateForm::whole);
  return planned.empty() || !isDay || TextToDate(planned) <= Today();
}

// For the message at the end of the job: orders and deliveries that may be ready, but are not invoiced. Another user is
// editing them, or they are not approved yet.
struct LeftOut {
  NameList edited, deliveries, orders;

  void look(const OrderVc &order) {
    for (auto &delivery : Walk(ShipVc::By::OrderKey, order.SerNr))
      if (!delivery->OKFlag && BringsAnInvoice(*delivery, order)) deliveries.add(delivery->SerNr);
    if (HasOnlyServicesLeft(order) && HasDayCome(order.PlanDel)) orders.add(order.SerNr);
  }
  void tell() const {
    ClosingMessage message;
    message.add(msg::NotInvoicedYet, edited);
    message.add(msg::DeliveriesNotApproved, deliveries);
    message.add(msg::OnlyServicesLeft, orders);
    message.tell();
  }
};

} // namespace

void InvoiceDeliveries(const RcVc &spec) {
  constexpr std::int16_t open = 1;
  const std::string_view category = spec.SelText3;
  if (spec.RepVariant != itemRows && spec.RepVariant != rowForEachAccount) return;
  LeftOut leftOut;
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!category.empty() && PStrCompare(customer->CustCat, category) != 0) continue;
    std::vector<Record<OrderVc>> orders;
    for (auto &order : Walk(OrderVc::By::OSCU, open, customer->Code)) {
      leftOut.look(*order);
      if (order->DelivState != DelivState::toInvoice) continue;
      IsBeingEdited(OrderVc::number, order.id) ? leftOut.edited.add(order->SerNr) : orders.push_back(order);
    }
    ShareRates(orders);
    CustomerInvoices invoices(spec.RepVariant);
    for (const auto &order : orders) invoices.add(*order);
    if (!invoices.store()) return;
  }
  leftOut.tell();
}
