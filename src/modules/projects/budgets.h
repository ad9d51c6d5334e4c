// The budget of a project: a row for each item and person that is planned. It prices the work, and says whether that is
// invoiced as worked or at a fixed price. A project without a budget goes by an empty one, in which nothing is fixed.
//
// What is invoiced as worked is planned in home currency. A fixed price is agreed in that of the customer.
#pragma once

#include "database/records/rules.h"
#include "modules/projects/work.h"
#include "registers/ProjBudgetVc.h"
#include "values/BudgetRowPriceMode.h"

#include <optional>
#include <vector>

using BudgetRow = ProjBudgetVc::Row;

inline bool IsHours(const BudgetRow &row) { return row.ItemType == ItemKind::time; }
inline bool IsInvoiced(const BudgetRow &row) { return row.RowInvNr > 0; }
inline bool IsLeftOut(const BudgetRow &row) { return row.RateMode == BudgetRowPriceMode::leftOut; }
bool IsFixedPrice(const ProjBudgetVc &budget, const BudgetRow &row);

// Rows without a person are for anybody.
inline bool IsFor(const BudgetRow &row, const ProjTransVc &work) {
  return row.ArtCode == work.ArtCode && (row.EMCode.empty() || row.EMCode == work.EMCode);
}

// The place of the row by which the work is invoiced.
std::optional<int> RowOfWork(const ProjBudgetVc &budget, const ProjTransVc &work);
// Its own sum is not invoiced: a fixed price covers it.
bool IsCoveredByFixedPrice(const ProjBudgetVc &budget, const ProjTransVc &work);
// That which has billed the fixed price, when the work is done only afterwards; else NotInvoiced.
std::int32_t InvoiceOfFixedPrice(const ProjBudgetVc &budget, const ProjTransVc &work);
// The work waits until that day; empty when it need not.
tLongDate MilestoneOf(const ProjBudgetVc &budget, const ProjTransVc &work);

// For reports: with fixed prices in home currency too, at the rate of their invoice, or of today while they have none.
Record<ProjBudgetVc> BudgetAtHome(std::string_view project);

// Sets each row against the first work that names it, and only that.
class UnusedBudget {
public:
  explicit UnusedBudget(const ProjBudgetVc &budget);

  // The sum of the rows of just that person, or else of those for anybody. Blank when there are none left.
  m4val take(std::string_view item, std::string_view person = {});
  const std::vector<BudgetRow> &rest() const { return rows_; }

private:
  std::vector<BudgetRow> rows_;
};

RegisterRules BudgetTyping();      // what follows from its fields
m4val SumOf(const BudgetRow &row); // by its price
// TimeSum and OtherSum.
void SumRows(ProjBudgetVc &budget);

// Time and plain items only: goods come onto projects by orders. Answers the message, or 0.
int FaultOfWorkItem(std::string_view item);
