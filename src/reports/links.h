// Links of the numbers and codes in a report: a double click on one opens its record. `LinkOf` links to the record that
// the line lists, `links::...` to another one that it mentions, such as the customer of an invoice:
//
//   table.line({{invoice->SerNr, LinkOf(invoice)}, {invoice->CustCode, links::customer}, invoice->Addr0});
#pragma once

#include "output/report.h"
#include "registers/CustVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/OrderVc.h"
#include "registers/ProjectVc.h"
#include "registers/PurchInvVc.h"
#include "registers/SupplierVc.h"

template <class T> constexpr Link LinkOf(const T &) { return LinkTo<T>; }
template <class T> constexpr Link LinkOf(const Record<T> &) { return LinkTo<T>; }

namespace links {
constexpr Link account{Link::generalLedger},
    customer = LinkTo<CustVc>, supplier = LinkTo<SupplierVc>, item = LinkTo<ItemVc>, project = LinkTo<ProjectVc>,
    order = LinkTo<OrderVc>, invoice = LinkTo<InvoiceVc>, purchaseInvoice = LinkTo<PurchInvVc>;
}
