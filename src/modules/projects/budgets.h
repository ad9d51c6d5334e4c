// The budget of a project: it has a row for each item and person that is planned. It sets the price of the work, and
// whether the work is invoiced as worked (the real hours) or at a fixed price. If a project has no budget, all its work
// is invoiced as worked.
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
// The milestone of the budget row: the work is not invoiced before this day. Empty if it can be invoiced at any time.
tLongDate MilestoneOf(const ProjBudgetVc &budget, const ProjTransVc &work);

// The budget for reports: fixed prices are converted to home currency, at the rate of their invoice or, if they are not
// invoiced yet, at today's rate.
Record<ProjBudgetVc> BudgetAtHome(std::string_view project);

// For reports that compare work with the budget. A budget row may cover several pieces of work: take() returns its sum
// for the first of them only, so that it is not added up twice.
class UnusedBudget {
public:
  explicit UnusedBudget(const ProjBudgetVc &budget);

  // Returns the sum of the budget rows for this item and person, and removes these rows. If there are none, uses the
  // rows for this item that name no person. Returns blank if there are none of these, either.
  m4val take(std::string_view item, std::string_view person = {});
  const std::vector<BudgetRow> &rest() const { return rows_; }

private:
  std::vector<BudgetRow> rows_;
};

RegisterRules BudgetTyping();      // the rules that run when the user types a field
m4val SumOf(const BudgetRow &row); // quantity times price, less the discount
// Sets the totals of the budget: TimeSum for hours, OtherSum for all other rows.
void SumRows(ProjBudgetVc &budget);

// Returns the number of an error message if the item cannot be used for work on projects, otherwise 0. Allowed are
// hours, and items that are not kept in stock.
int FaultOfWorkItem(std::string_view item);
