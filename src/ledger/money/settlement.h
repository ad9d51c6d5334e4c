// A credit note or payment that has reduced the open amount of an invoice. The invoice can be to a customer or from a
// supplier.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "database/records/records.h"

#include <tuple>
#include <vector>

struct Settlement {
  bool isReceipt; // a payment from a customer or to a supplier; false for a credit note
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
  // Adds `sum` to `amount`: more money paid in advance, or with the opposite sign money that is used. Returns `sum` in
  // home currency.
  m4val add(const m4val &sum, const m4val &rate);
};

// Money that was paid in advance by several documents, and used by others. Used money is converted at the rate at which
// it was paid. So when all of the money is used, nothing is left in home currency either. Documents may be added in any
// order: they are sorted by date.
class PaidInAdvance {
public:
  struct Part {
    tLongDate day;
    std::int32_t document;
    m4val amount, rate;          // below 0: uses money that was paid before
    bool inHomeCurrency = false; // for documents in home currency: always converted at their own `rate`

    friend bool operator<(const Part &a, const Part &b);
  };
  m4val add(const Part &part); // returns the change in home currency
  const PaidOnAccount &left() const { return left_; }

private:
  m4val enter(const Part &part);

  std::vector<Part> parts_;
  PaidOnAccount left_;
};

// Returns a filter for the other documents that count when `document` is posted. While it is being approved, all others
// count. If it is posted again later, documents with a later date or number do not count, so that the result is the
// same as at its approval.
template <class T> auto FoundBy(const T &document) {
  const bool wasApproved = Find<T>(document.SerNr)->OKFlag;
  return [&document, wasApproved](const T &other) {
    if (other.SerNr == document.SerNr) return false;
    return !wasApproved || std::tie(other.TransDate, other.SerNr) < std::tie(document.TransDate, document.SerNr);
  };
}
