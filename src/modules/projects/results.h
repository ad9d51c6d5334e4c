// The result of a project, entry by entry: what has been invoiced, and what has not. Reports compare these amounts with
// the budget or with the cost. Amounts are in home currency and without VAT.
#pragma once

#include "modules/projects/sums.h"
#include "registers/ProjectVc.h"

#include <map>
#include <optional>

struct Result {
  m4val notInvoiced = m4val::blank(), invoiced = m4val::blank();
  m4val against = m4val::blank(); // the budget or the cost, to compare the invoiced amount with

  void operator+=(const Result &more);
};

// A project transaction, an order, a row of the prepayment plan, a budget row for which no work was recorded yet, or an
// amount that was credited.
struct ResultEntry {
  Str<20> item; // for an order, the order's number
  Str<5> person;
  tLongDate date;
  Result sums;
  Recid record = NoRecord; // the transaction or order
  bool isPartlyDelivered = false;
};
Result SumOf(std::span<const ResultEntry> entries);

struct ResultChoice {
  Measure measure = Measure::amounts;
  // The next two options are only for amounts, not for quantities.
  bool againstCost = false; // compare with the cost, not with the budget
  bool withPlan = false;    // include the prepayment plan
};

// Work for 100 was invoiced, and then 30 credited. The work still counts as invoiced with 100, so reports add what this
// class returns: -30.
class CreditNotes {
public:
  // Returns -30 if 30 were credited to the project. Returns blank if nothing was credited, or if the customer got a new
  // invoice for the 30.
  m4val of(const ProjectVc &project);

private:
  std::optional<std::map<std::string, m4val>> byProject_; // filled when it is first needed
};

struct ProjectResult {
  ProjectResult(const ProjectVc &project, const ResultChoice &choice, CreditNotes &creditNotes);

  bool empty() const;
  // The total of all entries or, if it is higher, the total of the prepayment plan. The two are not added up, as
  // prepayments are for the same work.
  Result total() const;

  std::vector<ResultEntry> hours, otherWork, orders, credits, plan;
  Recid budget = NoRecord;
};
