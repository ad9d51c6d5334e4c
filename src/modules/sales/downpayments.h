// Down payments on orders: invoices for them, and their deduction from the invoices for what is delivered. What was paid
// down stands on an account until then, with the VAT that it was charged.
#pragma once

#include "ledger/money/likeprices.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"

#include <functional>
#include <set>
#include <string>
#include <vector>

// Fills a new invoice with the share of the order's total that the settings ask for.
bool CreateDownPaymentInvoice(InvoiceVc &invoice, const OrderVc &order);
// From an invoice that has all its other rows. No more than it comes to: the rest is left for the next one.
void DeductDownPayments(InvoiceVc &invoice, const OrderVc &order);

// The order that such a row is about. A credit note names it by its invoice, if at all. -1 for none.
std::int32_t OrderPaidDownOn(const InvoiceVc &invoice, const InvoiceVc::Row &downPayment);

// Who may have paid down on it: whoever orders, has been invoiced for it before, or pays for them.
std::set<std::string> PayersOf(const OrderVc &order);

// An order counts what was paid down, and deducted of that, as its prices are and in its currency. This is for the rules of
// orders.
void KeepDownPayments(const OrderVc &stored, OrderVc &order);

// What is left of down payments that were invoiced alike. Their deduction takes the same VAT from the same account,
// whatever the item of down payments has by now. Without a code they are no longer known, and take what the item has. The
// amount includes VAT if the prices of the order do.
struct DownPaymentPart {
  Str<2> vatCode;
  Str<10> salesAccount;
  m4val left;
};
std::vector<DownPaymentPart> DownPaymentsLeft(const OrderVc &order);
// Whether anything is left of those on the order or project that the invoice has paid down on, or deducted from.
bool HasDownPaymentLeft(const InvoiceVc &invoice);
// What an invoice deducts of those on an order, as the order counts them.
m4val DeductedFrom(const OrderVc &order, const InvoiceVc &invoice);
// Whether another invoice has deducted what a draft asks for: then the customer would get back what he was never asked for.
bool IsDeductedAlready(const InvoiceVc &draft);
// The same for anything else: of so much that is left, what each part was invoiced with. The payers are those who may
// have been invoiced; `paidDown` gives what such a row counts, in the currency of what is left and with VAT if that has it,
// and nothing for others.
using PaidDownBy = std::function<m4val(const InvoiceVc &, const InvoiceVc::Row &)>;
std::vector<DownPaymentPart> DownPaymentParts(const m4val &left, const std::set<std::string> &payers,
                                              const PaidDownBy &paidDown);

// Below zero it is a deduction. The row names its order where the invoice does not.
InvoiceVc::Row DownPaymentRow(const InvoiceVc &invoice, std::int32_t order, const m4val &amount,
                              const DownPaymentPart &like = {});
