// A credit note or payment that took from an invoice, of a customer or of a supplier.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "database/records/records.h"

#include <tuple>
#include <vector>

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

// The same, document by document. Each changes what all of them come to in the order of their days. So it does not matter
// in which order they are posted: once everything is used, nothing is left.
class PaidInAdvance {
public:
  struct Part {
    tLongDate day;
    std::int32_t document;
    m4val amount, rate;          // below zero it uses what was paid
    bool inHomeCurrency = false; // posted for what it is worth there, whatever is left of the others

    friend bool operator<(const Part &a, const Part &b);
  };
  m4val add(const Part &part); // the answer is what it changes in home currency
  const PaidOnAccount &left() const { return left_; }

private:
  m4val enter(const Part &part);

  std::vector<Part> parts_;
  PaidOnAccount left_;
};

// The others that a document finds in the books: all that are there when it is approved, and only the earlier ones when it
// is posted again or shown.
template <class T> auto FoundBy(const T &document) {
  const bool wasApproved = Find<T>(document.SerNr)->OKFlag;
  return [&document, wasApproved](const T &other) {
    if (other.SerNr == document.SerNr) return false;
    return !wasApproved || std::tie(other.TransDate, other.SerNr) < std::tie(document.TransDate, document.SerNr);
  };
}
