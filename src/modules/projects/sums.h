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
// The quantity or the net amount of work, or of a budget row in home currency.
template <class Entry> m4val Measured(const Entry &entry, Measure measure, const NetPrices &net) {
  return measure == Measure::amounts ? net.of(entry) : entry.Qty;
}

struct ProjectSums {
  m4val budget = m4val::blank(), invoiced = m4val::blank(), notInvoiced = m4val::blank();
};
// Work that a fixed price covers is left out. Instead, the fixed price is added: to `invoiced` or, from its milestone
// on, to `notInvoiced`.
ProjectSums SumProjectTransactions(std::string_view project, Measure measure);

// These add up the project's budgets for hours (TimeBudgetVc) and for costs (CostBudgetVc). ProjectBudgetTotal returns
// the planned value (BudgetSum). ProjectInvoiceableTotal returns the value of the hours to be invoiced and of the costs
// registered so far (InvoiceableSum).
m4val ProjectBudgetTotal(std::string_view project);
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

// A transaction, a fixed price of the budget, or an order. Work that a fixed price covers has a cost but no value.
struct MarginEntry {
  Register source;
  Recid id;
  tLongDate date;
  Str<5> person;
  Str<20> item; // or the number of an order
  m4val quantity;
  ValueAndCost sums;
};
std::vector<MarginEntry> MarginEntriesOf(std::string_view project, WorkKind kind);
ValueAndCost ProjectOrderSums(std::string_view project, WorkKind kind); // the sums of MarginEntriesOf()

// ---- orders ---------------------------------------------------------------------------------------------------------

struct OrderValues {
  m4val invoiced = m4val::blank(), toInvoice = m4val::blank(), toDeliver = m4val::blank();
  m4val cost = m4val::blank(); // the cost of all delivered goods
};
OrderValues ValuesOf(const OrderVc &order);
