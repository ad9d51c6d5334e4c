// The names of the kinds of invoices, as documents and reports print them.
#pragma once

#include "texts/Documents.h"

#include <iterator>

// The number of the language text with the name of the kind; 0 for an unknown kind.
inline int InvoiceKindText(int kind) {
  using namespace texts::Documents;
  constexpr int kinds[] = {Invoice, CashInvoice, CreditNote, InterestInvoice, Reminder, Payment};
  return kind >= 1 && kind <= std::ssize(kinds) ? kinds[kind - 1] : 0;
}
