// The budget of a project: it has a row for each item and person that is planned. It sets the price of the
// work, and whether the work is invoiced as worked or at a fixed price. If a project has no budget, all its
// work is invoiced as worked.
//
// Rows that are invoiced as worked are in home currency. Fixed prices are in the customer's currency.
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

// A row without a person is for the work of all persons.
inline bool IsFor(const BudgetRow &row, const ProjTransVc &work) {
  return row.ArtCode == work.ArtCode && (row.EMCode.empty() || row.EMCode == work.EMCode);
}

// The index of the budget row for this work, if there is one.
std::optional<int> RowOfWork(const ProjBudgetVc &budget, const ProjTransVc &work);
// Whether a fixed price covers the work, so that the work's own sum is not invoiced.
bool IsCoveredByFixedPrice(const ProjBudgetVc &budget, const ProjTransVc &work);
// The invoice that has already billed the fixed price for this work, or NotInvoiced.
std::int32_t InvoiceOfFixedPrice(const ProjBudgetVc &budget, const ProjTransVc &work);
// The day before which the work is not invoiced. Empty if the work can be invoiced at any time.
tLongDate MilestoneOf(const ProjBudgetVc &budget, const ProjTransVc &work);

// The budget for reports: fixed prices are converted to home currency, at the rate of their invoice or, if they are not
// invoiced yet, at today's rate.
Record<ProjBudgetVc> BudgetAtHome(std::string_view project);

// For reports that compare work with the budget: each budget row counts only once, for the first work with its item.
class UnusedBudget {
public:
  explicit UnusedBudget(const ProjBudgetVc &budget);

  // Takes the rows for this item and person or, if there are none, the rows for the item without a person. Returns
  // their sum. Blank if no row is left.
  m4val take(std::string_view item, std::string_view person = {});
  const std::vector<BudgetRow> &rest() const { return rows_; }

private:
  std::vector<BudgetRow> rows_;
};

RegisterRules BudgetTyping();      // the rules that run when the user types a field
m4val SumOf(const BudgetRow &row); // quantity times price, less the discount
// Sets TimeSum and OtherSum.
void SumRows(ProjBudgetVc &budget);

// Only time items and plain items can be used for work: goods are added to a project by orders. Returns the number
// of an error message, or 0.
int FaultOfWorkItem(std::string_view item);
