// The result of a project, entry by entry: what has been invoiced and what has not, set against the budget or against
// what the work and the goods have cost. In home currency and without VAT.
#pragma once

#include "modules/projects/sums.h"
#include "registers/ProjectVc.h"

#include <map>
#include <optional>

struct Result {
  m4val notInvoiced = m4val::blank(), invoiced = m4val::blank();
  m4val against = m4val::blank(); // the budget, or the cost

  void operator+=(const Result &more);
};

// One entry is a project transaction, an order, a row of the prepayment plan, or a budget row without any transaction.
// Other budget rows are included in the first transaction for them.
struct ResultEntry {
  Str<20> item; // of an order: its number
  Str<5> person;
  tLongDate date;
  Result sums;
  Recid record = NoRecord; // the transaction or order
  bool isPartlyDelivered = false;
};
Result SumOf(std::span<const ResultEntry> entries);

struct ResultChoice {
  Measure measure = Measure::amounts;
  bool againstCost = false; // only for amounts
  bool withPlan = false;    // only for amounts
};

// Work stays marked as invoiced when its invoice is credited, as a corrected copy usually replaces that invoice. So
// credit notes only count for the part that such copies and other invoices for the project do not make up for.
class CreditNotes {
public:
  m4val of(const ProjectVc &project); // below zero; blank when there are none

private:
  std::optional<std::map<std::string, m4val>> byProject_; // read when it is first asked for
};

struct ProjectResult {
  ProjectResult(const ProjectVc &project, const ResultChoice &choice, CreditNotes &creditNotes);

  bool empty() const;
  // Prepayments are for the same work, so they are not added to it: the higher amount of the two counts.
  Result total() const;

  std::vector<ResultEntry> hours, otherWork, orders, credits, plan;
  Recid budget = NoRecord;
};
