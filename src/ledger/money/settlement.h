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
