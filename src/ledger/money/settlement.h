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
  // `sum` is added to `amount`. If it has the opposite sign, it uses money that was paid before. Returns `sum` in home
  // currency.
  m4val add(const m4val &sum, const m4val &rate);
};

// Money that was paid in advance by several documents, and used by others. It is converted at the rate at which it was
// paid. For that, the documents are sorted by date, as they may be posted in another order. Once all money is used, the
// amount in home currency is 0, too.
class PaidInAdvance {
public:
  struct Part {
    tLongDate day;
    std::int32_t document;
    m4val amount, rate;          // below 0: uses money that was paid before
    bool inHomeCurrency = false; // true: always converted at `rate`

    friend bool operator<(const Part &a, const Part &b);
  };
  m4val add(const Part &part); // returns the change in home currency
  const PaidOnAccount &left() const { return left_; }

private:
  m4val enter(const Part &part);

  std::vector<Part> parts_;
  PaidOnAccount left_;
};

// Selects the documents that are taken into account when `document` is posted. When it is approved, these are all that
// exist by then. If it is posted again later, documents that came after it are left out, so that the result is the
// same.
template <class T> auto FoundBy(const T &document) {
  const bool wasApproved = Find<T>(document.SerNr)->OKFlag;
  return [&document, wasApproved](const T &other) {
    if (other.SerNr == document.SerNr) return false;
    return !wasApproved || std::tie(other.TransDate, other.SerNr) < std::tie(document.TransDate, document.SerNr);
  };
}
