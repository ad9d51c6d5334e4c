// Down payments on orders: invoices for them, and their deduction from the invoices for what is delivered. What was paid
// down stands on an account until then, with the VAT that it was charged.
#pragma once

#include "modules/sales/paiddown.h"

// Fills a new invoice with the share of the order's total that the settings ask for.
bool CreateDownPaymentInvoice(InvoiceVc &invoice, const OrderVc &order);
// From an invoice that has all its other rows. No more than it comes to: the rest is left for the next one.
void DeductDownPayments(InvoiceVc &invoice, const OrderVc &order);

// Below zero it is a deduction. The row names its order where the invoice does not.
InvoiceVc::Row DownPaymentRow(const InvoiceVc &invoice, std::int32_t order, const m4val &amount,
                              const DownPaymentPart &like = {});
// The code that such a row has for its customer, as if it had just been made. It may be about a project, too.
Str<2> VatCodeOfDownPayment(const InvoiceVc &invoice, const InvoiceVc::Row &downPayment);
// Those of the customer. The settings may have others for down payments on orders.
void TakePaymentTerms(InvoiceVc &invoice);

// An order counts what was paid down, and deducted of that, as its prices are and in its currency. This is for the rules of
// orders.
void KeepDownPayments(const OrderVc &stored, OrderVc &order);
// What an invoice deducts of those on an order, as the order counts them.
m4val DeductedFrom(const OrderVc &order, const InvoiceVc &invoice);
// Whether another invoice has deducted what a draft asks for: then the customer would get back what he was never asked for.
bool IsDeductedAlready(const InvoiceVc &draft);
