// What the reports of purchase invoices share.
#pragma once

#include "modules/purchase/purchaseinvoices.h"

// An amount of the invoice as it counts: below zero for a credit note.
inline m4val Signed(const m4val &amount, const PurchInvVc &invoice) { return IsCreditNote(invoice) ? -amount : amount; }

// It takes from the invoice that it credits, or did so before that was deleted. Any other stands for itself.
inline bool IsSetOff(const PurchInvVc &invoice) {
  return NamesCreditedInvoice(invoice) && (invoice.RestVal.isZero() || CreditedInvoice(invoice));
}

// What was open of an approved one, before anything was paid or credited.
inline m4val OpenedBy(const PurchInvVc &invoice) {
  return invoice.InvType == PurchaseInvoiceKind::cash || IsSetOff(invoice) ? 0 : Signed(invoice.InvTotal, invoice);
}
