// The result of a project, entry by entry: what has been invoiced and what has not, set against the budget or against
// what the work and the goods have cost. In home currency and without VAT.
#pragma once

#include "modules/projects/sums.h"
#include "registers/ProjectVc.h"

#include <map>
#include <optional>

struct Result {
  m4val notInvoiced = m4val::blank(), invoiced = m4val::blank();
  m4val against = m4val::blank(); // the budget or the cost, as ResultChoice says

  void operator+=(const Result &more);
};

// One entry is a project transaction, an order, a row of the prepayment plan, or a budget row without any transaction.
// Other budget rows are included in the first transaction for them.
struct ResultEntry {
  Str<20> item; // or the number of an order
  Str<5> person;
  tLongDate date;
  Result sums;
  Recid record = NoRecord; // the transaction or order
  bool isPartlyDelivered = false;
};
Result SumOf(std::span<const ResultEntry> entries);

struct ResultChoice {
  Measure measure = Measure::amounts;
  bool againstCost = false; // only with Measure::amounts
  bool withPlan = false;    // only with Measure::amounts
};

// When an invoice is credited, its work stays marked as invoiced, as a corrected copy usually replaces the invoice. So
// credit notes are set against such copies and the project's other invoices without work. Only if the credit notes are
// higher does the difference count.
class CreditNotes {
public:
  m4val of(const ProjectVc &project); // below zero; blank when there are none

private:
  std::optional<std::map<std::string, m4val>> byProject_; // filled when it is first needed
};

struct ProjectResult {
  ProjectResult(const ProjectVc &project, const ResultChoice &choice, CreditNotes &creditNotes);

  bool empty() const;
  // Prepayments are for the same work, so they are not added to it: the higher amount of the two counts.
  Result total() const;

  std::vector<ResultEntry> hours, otherWork, orders, credits, plan;
  Recid budget = NoRecord;
};
