// The figures of a project, for reports and printed documents. Amounts are in home currency and without VAT. A sum is
// blank if nothing was added to it. The figures of prepayments are in prepayments.h.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/recid.h"
#include "modules/projects/prices.h"
#include "registers/OrderVc.h"

#include <vector>

// ---- budget and invoicing -------------------------------------------------------------------------------------------

enum class Measure { quantities, amounts };
// Returns the quantity of `entry` or, with Measure::amounts, its sum without VAT. `entry` is a project transaction, or
// a budget row whose sum is in home currency.
template <class Entry> m4val Measured(const Entry &entry, Measure measure, const NetPrices &net) {
  return measure == Measure::amounts ? net.of(entry) : entry.Qty;
}

struct ProjectSums {
  m4val budget = m4val::blank(), invoiced = m4val::blank(), notInvoiced = m4val::blank();
};
// Work that a fixed price covers is left out: the fixed price counts instead. If that is not invoiced yet, it counts as
// `notInvoiced` once its milestone is reached.
ProjectSums SumProjectTransactions(std::string_view project, Measure measure);

// The total of the project's budgets for hours and for costs.
m4val ProjectBudgetTotal(std::string_view project);
// How much the project's budgets plan to invoice: the total of their InvoiceableSum.
m4val ProjectInvoiceableTotal(std::string_view project);

// ---- margins --------------------------------------------------------------------------------------------------------

// `purchases` include expenses. `otherTimeRows` are rows of time sheets that are not hours, such as kilometres.
enum class WorkKind { hours = 1, purchases, otherTimeRows, orders };
constexpr WorkKind workKinds[] = {WorkKind::hours, WorkKind::purchases, WorkKind::otherTimeRows, WorkKind::orders};

struct ValueAndCost {
  m4val value = m4val::blank(), cost = m4val::blank();

  m4val margin() const { return value.isBlank() && cost.isBlank() ? value : value - cost; }
  void operator+=(const ValueAndCost &more);
};

// A part of a project's margin: some work, a fixed price, or an order.
struct MarginEntry {
  Register source;
  Recid id;
  tLongDate date;
  Str<5> person;
  Str<20> item; // the order's number, if the entry is an order
  m4val quantity;
  ValueAndCost sums; // work that is sold at a fixed price has only a cost
};
std::vector<MarginEntry> MarginEntriesOf(std::string_view project, WorkKind kind);
ValueAndCost ProjectOrderSums(std::string_view project, WorkKind kind); // value and cost of all work of this kind

// ---- orders ---------------------------------------------------------------------------------------------------------

struct OrderValues {
  m4val invoiced = m4val::blank(), toInvoice = m4val::blank(), toDeliver = m4val::blank();
  m4val cost = m4val::blank(); // the cost of all delivered goods
};
OrderValues ValuesOf(const OrderVc &order);
