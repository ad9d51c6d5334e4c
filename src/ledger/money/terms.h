// Payment terms, which say when an invoice is due, and payment modes, which say from or to which bank account it is
// paid.
#pragma once

#include "blocks/PayModesBlock.h"
#include "database/records/rules.h"
#include "messages/Common.h"
#include "registers/InvoiceVc.h"
#include "registers/PayTermsVc.h"
#include "registers/PersPayVc.h"
#include "registers/PurchInvVc.h"
#include "registers/ReceiptVc.h"
#include "registers/SuppPayVc.h"

// The payment terms with this code. If they do not exist, returns the first payment terms: compare TermCode to find
// out. The record is false if there are no payment terms at all.
Record<PayTermsVc> ReadPaymentTerm(std::string_view code);

// Sets the due date, cash discount and kind (InvType) of an invoice from its payment terms (PayDeal).
void ApplyPaymentTerms(InvoiceVc &invoice);
void GiveDueDate(InvoiceVc &invoice); // only if the invoice has no due date yet; does not change InvType
// Sets the due date and cash discount of a purchase invoice from its payment terms.
void ApplyPurchaseInvoiceTerms(PurchInvVc &invoice);
// Call this when the user has changed the payment terms. Sets the due date and cash discount. Terms for credit notes
// also make the invoice a credit note.
void TakeNewTerms(PurchInvVc &invoice, std::string_view termsBefore);
void GiveDueDate(PurchInvVc &invoice); // only if the invoice has no due date yet; changes nothing else
// Call this when the invoice date has changed. A typed due date stays, unless it is too early for the new date. A typed
// number of days is counted from the new date.
void MoveDueDateWithInvoice(InvoiceVc &invoice, const tLongDate &dateBefore);
tLongDate PayByDateOf(const PurchInvVc &invoice); // the last day of the cash discount; without a discount, the due date

// Copies the texts of the payment mode into the payment. A payment without a mode gets the first one. If its mode does
// not exist, it keeps the code, and gets the texts of the first mode.
void ApplyPaymentMode(SuppPayVc &payment);
void ApplyPaymentMode(PersPayVc &payment);

// Null when no payment mode has the code.
const PayModesBlock *FindPaymentModeByCode(std::string_view code);
const PayModesBlock *PaymentModeOrFirst(std::string_view code);        // null only if there are no payment modes
const PayModesBlock *PaymentModeOf(const PersPayVc &payment);          // the first mode if the payment has none
const PayModesBlock *FindPaymentModeByBank(std::string_view bankName); // by PMText, which names the bank

// A payment with an unknown payment mode must not be approved: it would be paid from the bank account of the first
// mode.
bool HasUnknownPaymentMode(const ReceiptVc &receipt);
bool HasUnknownPaymentMode(const SuppPayVc &payment);
bool HasUnknownPaymentMode(const PersPayVc &payment);
template <class T> int CheckPaymentMode(const T &payment, bool isApproval = false) {
  const bool isRefused = (isApproval || payment.OKFlag) && HasUnknownPaymentMode(payment);
  return isRefused ? SetFieldError(msg::UnknownCode, &T::PayMode, payment.PayMode) : 0;
}
