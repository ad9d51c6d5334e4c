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
  // Adds `sum` to `amount`, and its value in home currency to `home`. Returns that value.
  m4val add(const m4val &sum, const m4val &rate);
};

// Money that was paid in advance by some documents, and used by others. Documents may be added in any order.
class PaidInAdvance {
public:
  struct Part {
    tLongDate day;
    std::int32_t document;
    // The amount is above 0 if money was paid in advance, and below 0 if it was used.
    m4val amount, rate;
    bool inHomeCurrency = false; // whether the document is in home currency

    friend bool operator<(const Part &a, const Part &b);
  };
  // Enters a document that pays in advance, or uses money that was paid in advance. Returns the change of the unused
  // money, in home currency.
  m4val add(const Part &part);
  const PaidOnAccount &left() const { return left_; } // money paid in advance that was not used yet

private:
  m4val enter(const Part &part);

  std::vector<Part> parts_;
  PaidOnAccount left_;
};

// Returns a function that tells whether another posted document comes before `document`. If `document` is still a
// draft, all posted documents do. If it was approved before, date and number decide.
template <class T> auto FoundBy(const T &document) {
  const bool wasApproved = Find<T>(document.SerNr)->OKFlag;
  return [&document, wasApproved](const T &other) {
    if (other.SerNr == document.SerNr) return false;
    return !wasApproved || std::tie(other.TransDate, other.SerNr) < std::tie(document.TransDate, document.SerNr);
  };
}
