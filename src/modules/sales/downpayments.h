// Down payments on orders: invoices that ask for them, and their deduction from the invoices for what is delivered.
// Until it is deducted, a down payment stays on an account of its own, with the VAT that was charged for it.
#pragma once

#include "modules/sales/paiddown.h"

// Fills a new invoice with the share of the order's total that the settings ask for.
bool CreateDownPaymentInvoice(InvoiceVc &invoice, const OrderVc &order);
// Deducts the down payments on the order from an invoice that already has all its other rows. Deducts no more than the
// total of the invoice: the rest is left for the next invoice.
void DeductDownPayments(InvoiceVc &invoice, const OrderVc &order);

// Returns a row that asks for a down payment, or deducts one if `amount` is below 0. `like` has the VAT code and
// account for a deduction.
InvoiceVc::Row DownPaymentRow(const InvoiceVc &invoice, std::int32_t order, const m4val &amount,
                              const DownPaymentPart &like = {});
// The VAT code that the program fills in for a row with a down payment on an order or project.
Str<2> VatCodeOfDownPayment(const InvoiceVc &invoice, const InvoiceVc::Row &downPayment);
// Applies the payment terms of the invoice. For down payments on orders, the settings may have other terms.
void TakePaymentTerms(InvoiceVc &invoice);

// Copies the totals of the down payments from `stored` to `order`, so that a user cannot change them.
void KeepDownPayments(const OrderVc &stored, OrderVc &order);
// How much the invoice deducts for down payments on the order. The amount is in the currency of the order, and includes
// VAT if the prices of the order do.
m4val DeductedFrom(const OrderVc &order, const InvoiceVc &invoice);
// A draft asks for a down payment of 100, and another invoice already deducts these 100: returns true. The draft must
// not be deleted, or the customer would never pay the 100.
bool IsDeductedAlready(const InvoiceVc &draft);
