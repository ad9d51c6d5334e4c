// A credit note or payment that took from an invoice, of a customer or of a supplier.
#pragma once

#include "core/date.h"
#include "core/m4val.h"

struct Settlement {
  bool isReceipt; // or a payment to a supplier
  std::int32_t number;
  tLongDate date;
  m4val amount, rate;    // what it took, with cash discounts and what was written off
  m4val writtenOff = {}; // the part that nobody paid
};

// An empty day means now.
inline bool IsPostedBy(const tLongDate &day, const tLongDate &posted) { return day.empty() || posted <= day; }

// What was paid beforehand in one currency. It is used at the rate at which it was paid.
struct PaidOnAccount {
  m4val amount, home;
  // Below zero it uses what was paid. The answer is what it is in home currency.
  m4val add(const m4val &sum, const m4val &rate);
};
