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

// The open amount that each invoice had when the user typed it into the payment, by invoice number. If an invoice is
// missing here, such as one in a copied payment, its full amount is taken as the open amount.
using SeenOpen = std::map<std::int32_t, m4val>;

// Asks the user whether to store a payment that is higher than what is open, but only if the open amount has changed
// since he saw it. Returns false if he does not want to store it.
bool MayPayAsSeen(std::span<const PaidInvoice> invoices, const SeenOpen &seen);

void TellOverpayments(std::span<const PaidInvoice> invoices); // a warning after payments were approved from a list

// Shows `question`, then `text`, then "Store it all the same?". The default answer is no.
bool StoreAllTheSame(int question, std::string_view text = {});

// Credit notes are typed with amounts above 0, so a total below 0 is usually a mistake. Asks the user whether he wants
// to store such a credit note, and returns false if not. Does not ask if its total was below 0 before, or if the
// credited invoice has a total below 0, too.
template <class T> bool MayBeBelowZero(const T &creditNote, const T &before, m4val T::*total) {
  const auto isBelowZero = [total](const T &one) { return IsCreditNote(one) && (one.*total).isNegative(); };
  return !isBelowZero(creditNote) || isBelowZero(before) || ((*CreditedInvoice(creditNote)).*total).isNegative() ||
         StoreAllTheSame(msg::CreditNoteBelowZero);
}
