// What a double click on a number or code in a report opens. `LinkOf` is for what the line is about, the others are for
// what it names:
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
