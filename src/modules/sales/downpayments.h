// Down payments on orders: invoices that ask for them, and their deduction from the invoices for what is delivered.
// Until it is deducted, a down payment stays on an account of its own, with the VAT that was charged for it.
#pragma once

#include "modules/sales/paiddown.h"

// Fills a new invoice with the share of the order's total that the settings ask for.
bool CreateDownPaymentInvoice(InvoiceVc &invoice, const OrderVc &order);
// Deducts the down payments on the order from an invoice that already has all its other rows. Deducts no more than the
// total of the invoice: the rest is left for the next invoice.
void DeductDownPayments(InvoiceVc &invoice, const OrderVc &order);

// A row that asks for a down payment, or deducts it if `amount` is below 0. The row names the order if the invoice has
// no OrderNr. For a deduction, `like` has the VAT code and account of the down payment.
InvoiceVc::Row DownPaymentRow(const InvoiceVc &invoice, std::int32_t order, const m4val &amount,
                              const DownPaymentPart &like = {});
// The VAT code that a new row for a down payment would get for the customer of the invoice. The row may also be for a
// project.
Str<2> VatCodeOfDownPayment(const InvoiceVc &invoice, const InvoiceVc::Row &downPayment);
// Applies the payment terms of the invoice. For down payments on orders, the settings may have other terms.
void TakePaymentTerms(InvoiceVc &invoice);

// For an order that a user stores: restores the totals of its down payments and their deductions (DownPayInv,
// DownPayDed), as only the program may change them. The totals are converted if the order has got another currency, or
// if its prices now include VAT or no longer do.
void KeepDownPayments(const OrderVc &stored, OrderVc &order);
// How much of the order's down payments the invoice deducts: in the currency of the order, and with VAT if the prices
// of the order include VAT.
m4val DeductedFrom(const OrderVc &order, const InvoiceVc &invoice);
// Whether another invoice has already deducted the down payment that this draft asks for. Such a draft must not be
// deleted: the customer would get back money that he was never asked for.
bool IsDeductedAlready(const InvoiceVc &draft);
