// Payments of more than is open on their invoices. Who means to pay more may do so. But while one is typed, somebody else
// may have paid the invoice, and what the window has proposed is open no longer.
#pragma once

#include "core/m4val.h"
#include "messages/Sales.h"

#include <map>
#include <span>

struct PaidInvoice {
  std::int32_t number;
  m4val total; // below zero for what stands in the payer's favour
  m4val open;  // without the payment
  m4val paid;

  bool isTooMuch() const { return total.isNegative() ? paid < 0 && paid < open : paid > 0 && paid > open; }
};

// By the number of the invoice: what was open when it was typed into the payment. One that came with a draft or a copy was
// open in full.
using SeenOpen = std::map<std::int32_t, m4val>;

// The user is asked only when more is paid than is open because that has changed. False: he does not want to store it.
bool MayPayAsSeen(std::span<const PaidInvoice> invoices, const SeenOpen &seen);

void TellOverpayments(std::span<const PaidInvoice> invoices); // of an approval without a window

// `question` names what is strange. No is proposed.
bool StoreAllTheSame(int question, std::string_view text = {});

// Papers have a minus on credit notes. Typed here it makes a debt of one, unless it is meant to take a wrong one back, or credits
// what is below zero itself. The user is asked when it has just come. False: he does not want to store it.
template <class T> bool MayBeBelowZero(const T &creditNote, const T &before, m4val T::*total) {
  const auto isBelowZero = [total](const T &one) { return IsCreditNote(one) && (one.*total).isNegative(); };
  return !isBelowZero(creditNote) || isBelowZero(before) || ((*CreditedInvoice(creditNote)).*total).isNegative() ||
         StoreAllTheSame(msg::CreditNoteBelowZero);
}
