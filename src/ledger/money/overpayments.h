// Warnings about payments that are higher than the open amount of their invoices. A user may do this on purpose. But it
// can also be a mistake: while he typed the payment, another user may have paid the same invoice.
#pragma once

#include "core/m4val.h"
#include "messages/Sales.h"

#include <map>
#include <span>

struct PaidInvoice {
  std::int32_t number;
  m4val total; // negative if the payer gets money back, as for a credit note
  m4val open;  // before this payment
  m4val paid;

  bool isTooMuch() const { return total.isNegative() ? paid < 0 && paid < open : paid > 0 && paid > open; }
};

// For each invoice number: the open amount that the user saw when he typed the invoice into the payment.
using SeenOpen = std::map<std::int32_t, m4val>;

// Asks the user whether to store a payment that is higher than what is open, but only if the open amount has changed
// since he saw it. Returns false if he does not want to store it.
bool MayPayAsSeen(std::span<const PaidInvoice> invoices, const SeenOpen &seen);

void TellOverpayments(std::span<const PaidInvoice> invoices); // a warning after payments were approved from a list

// Shows `question`, then `text`, then "Store it all the same?". The default answer is no.
bool StoreAllTheSame(int question, std::string_view text = {});

// In a credit note, a total below 0 is usually a mistake. Asks the user whether to store it; returns false if not.
template <class T> bool MayBeBelowZero(const T &creditNote, const T &before, m4val T::*total) {
  const auto isBelowZero = [total](const T &one) { return IsCreditNote(one) && (one.*total).isNegative(); };
  return !isBelowZero(creditNote) || isBelowZero(before) || ((*CreditedInvoice(creditNote)).*total).isNegative() ||
         StoreAllTheSame(msg::CreditNoteBelowZero);
}
