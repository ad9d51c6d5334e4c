// The maintenance that invoices what has been delivered: one invoice for all orders of a customer, as far as they go
// together. The list of its sources tells the orders what is invoiced.
#include "ledger/money/terms.h"
#include "ledger/records/jobs.h"
#include "modules/sales/documentdata.h"
#include "modules/sales/invoiceparts.h"
#include "modules/sales/jobs.h"
#include "modules/sales/orders.h"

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

// What was agreed last holds for all.
void TakeLatestTerms(InvoiceVc &invoice, const InvoiceVc &part) {
  const InvoiceVc shared = invoice;
  TakeHeader(part, invoice);
  invoice.Objects = shared.Objects;
  invoice.PRCode = shared.PRCode;
  ApplyPaymentTerms(invoice);
}

class CustomerInvoices {
public:
  explicit CustomerInvoices(int variant) : variant_(variant) {}

  // Only an invoice that names its order can deduct a down payment from it.
  void add(const OrderVc &order) {
    auto part = NewRecord<InvoiceVc>();
    if (!CreateInvoiceFromOrder(*part, order)) return;
    if (order.DownPayInv > order.DownPayDed) return own_.emplace_back().add(*part);

    SourceRows sources = SourceRowsOf(*part);
    variant_ == itemRows ? AddHeading(*part, order) : SumUp(*part, sources, order);
    part->OrderNr = -1;
    part->UpdStock = 0; // the deliveries did
    CollectiveInvoice &collective = InvoiceFor(shared_, *part, part.rows().size(), sources.size());
    collective.add(*part, sources);
    if (variant_ == itemRows) TakeLatestTerms(*collective.invoice, *part);
  }

  // False: there is no use in going on. An order that is too long for any invoice does not hold up the others.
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

} // namespace

void InvoiceDeliveries(const RcVc &spec) {
  constexpr std::int16_t open = 1;
  const std::string_view category = spec.SelText3;
  if (spec.RepVariant != itemRows && spec.RepVariant != rowForEachAccount) return;
  for (auto &customer : Walk<CustVc>().within(SplitRange(spec.SelText1)).breakable()) {
    if (!category.empty() && PStrCompare(customer->CustCat, category) != 0) continue;
    CustomerInvoices invoices(spec.RepVariant);
    for (auto &order : Walk(OrderVc::By::OSCU, open, customer->Code))
      if (order->DelivState == DelivState::toInvoice && !IsRecordLocked(OrderVc::number, order.id))
        invoices.add(*order);
    if (!invoices.store()) return;
  }
}
