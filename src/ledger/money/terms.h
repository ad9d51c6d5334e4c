// Payment terms, which say when an invoice is to be paid, and payment modes, which say through which account.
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

// The terms, or the first ones when there are none with the code; then TermCode tells it. False without any terms.
Record<PayTermsVc> ReadPaymentTerm(std::string_view code);

// The due date, cash discount and kind of an invoice follow from its terms and date. A payment mode in place of the
// terms makes a cash invoice of it.
void ApplyPaymentTerms(InvoiceVc &invoice);
void GiveDueDate(InvoiceVc &invoice); // the same for one that has none; it stays the kind of invoice that it is
// Of a purchase invoice only the due date and the cash discount: the user says what kind of invoice it is, and terms do so
// only when they are new in it and of another kind than those before.
void ApplyPurchaseInvoiceTerms(PurchInvVc &invoice);
void TakeNewTerms(PurchInvVc &invoice, std::string_view termsBefore);
void GiveDueDate(PurchInvVc &invoice); // to one that has none; nothing else changes
// The invoice has another date now. A day that was typed stays, and a number of days counts from the new date.
void MoveDueDateWithInvoice(InvoiceVc &invoice, const tLongDate &dateBefore);
tLongDate PayByDateOf(const PurchInvVc &invoice); // the last day of the cash discount, or without one the due date

// Fills in the texts of the payment mode, of the first one when there is none with the code. An empty code becomes that
// of the first one.
void ApplyPaymentMode(SuppPayVc &payment);
void ApplyPaymentMode(PersPayVc &payment);

// Null when there is none.
const PayModesBlock *FindPaymentModeByCode(std::string_view code);
const PayModesBlock *PaymentModeOrFirst(std::string_view code);        // null only without any
const PayModesBlock *PaymentModeOf(const PersPayVc &payment);          // the same
const PayModesBlock *FindPaymentModeByBank(std::string_view bankName); // by the name of the mode

// What no payment may be approved with: the money would go to the bank of the first mode.
bool HasUnknownPaymentMode(const ReceiptVc &receipt);
bool HasUnknownPaymentMode(const SuppPayVc &payment);
bool HasUnknownPaymentMode(const PersPayVc &payment);
template <class T> int CheckPaymentMode(const T &payment, bool isApproval = false) {
  const bool isRefused = (isApproval || payment.OKFlag) && HasUnknownPaymentMode(payment);
  return isRefused ? SetFieldError(msg::UnknownCode, &T::PayMode, payment.PayMode) : 0;
}
