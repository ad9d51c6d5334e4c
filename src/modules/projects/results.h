// The result of a project, entry by entry: what has been invoiced and what has not, set against the budget or against what
// the work and the goods have cost. In home currency and without VAT.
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

// A transaction, with the rows of the budget that it is the first to name; a row that none names; an order; a row of the
// plan of prepayments.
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
  bool againstCost = false; // quantities have none
  bool withPlan = false;    // only amounts have one
};

// What is invoiced stays with the invoice that has billed it, also when that is credited and a corrected copy takes its
// place. So credit notes count as far as the copies and other invoices for the project do not make up for them.
class CreditNotes {
public:
  m4val of(const ProjectVc &project); // below zero; blank when there are none

private:
  std::optional<std::map<std::string, m4val>> byProject_; // read when it is first asked for
};

struct ProjectResult {
  ProjectResult(const ProjectVc &project, const ResultChoice &choice, CreditNotes &creditNotes);

  bool empty() const;
  // Prepayments are for the same work: they are not added, but count where they come to more.
  Result total() const;

  std::vector<ResultEntry> hours, otherWork, orders, credits, plan;
  Recid budget = NoRecord;
};
