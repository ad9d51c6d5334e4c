// A credit note or payment that has reduced the open amount of an invoice, be it to a customer or from a supplier.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "database/records/records.h"

#include <tuple>
#include <vector>

struct Settlement {
  bool isReceipt; // a receipt, or a payment to a supplier; false for a credit note
  std::int32_t number;
  tLongDate date;
  m4val amount, rate;    // what was settled, including cash discounts and write-offs
  m4val writtenOff = {}; // the part of `amount` that was written off
};

// Whether a document of the day `posted` is included in a report up to `day`. An empty `day` includes all documents.
inline bool IsPostedBy(const tLongDate &day, const tLongDate &posted) { return day.empty() || posted <= day; }

// Money that was paid in advance in one currency. When it is used, it is converted at the rate at which it was paid.
struct PaidOnAccount {
  m4val amount, home;
  // A `sum` with the opposite sign of `amount` uses money that was paid before. Returns `sum` in home currency.
  m4val add(const m4val &sum, const m4val &rate);
};

// Money that several documents have paid in advance or used. The documents are always counted in the order of their
// dates, not in the order in which they are posted. So once all money is used, no difference in home currency is left.
class PaidInAdvance {
public:
  struct Part {
    tLongDate day;
    std::int32_t document;
    m4val amount, rate;          // a negative amount uses money that was paid before
    bool inHomeCurrency = false; // true: converted at `rate`, not at the rate of earlier payments

    friend bool operator<(const Part &a, const Part &b);
  };
  m4val add(const Part &part); // returns the change in home currency
  const PaidOnAccount &left() const { return left_; }

private:
  m4val enter(const Part &part);

  std::vector<Part> parts_;
  PaidOnAccount left_;
};

// Selects the other documents that are taken into account when `document` is posted. While `document` is being
// approved, these are all other documents. When it is posted again or its posting is shown, only earlier documents are
// selected.
template <class T> auto FoundBy(const T &document) {
  const bool wasApproved = Find<T>(document.SerNr)->OKFlag;
  return [&document, wasApproved](const T &other) {
    if (other.SerNr == document.SerNr) return false;
    return !wasApproved || std::tie(other.TransDate, other.SerNr) < std::tie(document.TransDate, document.SerNr);
  };
}
