// The result of a project, entry by entry: what has been invoiced, and what has not. Reports compare these amounts with
// the budget or with the cost. Amounts are in home currency and without VAT.
#pragma once

#include "modules/projects/sums.h"
#include "registers/ProjectVc.h"

#include <map>
#include <optional>

struct Result {
  m4val notInvoiced = m4val::blank(), invoiced = m4val::blank();
  m4val against = m4val::blank(); // the cost if ResultChoice::againstCost is set, otherwise the budget

  void operator+=(const Result &more);
};

// One entry is a project transaction, an order, a row of the prepayment plan, or a budget row without any work. If
// there is work for a budget row, the first project transaction of this work includes the amount of the budget row.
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
  bool againstCost = false; // only used with Measure::amounts
  bool withPlan = false;    // only used with Measure::amounts
};

// The credit notes of a project, less the corrected invoices that replace them. Work stays marked as invoiced when its
// invoice is credited, so this sum has to be subtracted from what has been invoiced.
class CreditNotes {
public:
  m4val of(const ProjectVc &project); // below zero; blank when there are none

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
