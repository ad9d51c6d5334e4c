// Budgets: the amounts that an account, or an object on it, is expected to have in each period.
#pragma once

#include "registers/BudgetVc.h"
#include "registers/RevBudgetVc.h"

constexpr std::size_t mostPeriods = 18; // the months of the longest fiscal year

// Fills in the periods of the budget: the months from `first` to the end of the fiscal year, or twelve months if there
// is no such year yet. Begins at `row`, and does not change the rows above it.
template <class Budget> void GiveMonths(Budget &budget, tLongDate first, std::size_t row = 0);

// Returns the budget of an account for exactly these objects (such as cost centres), from the first day to the last.
// Ten days of June get a third of the budget for June.
template <class Budget>
m4val BudgetBetween(std::string_view account, std::string_view objects, const tLongDate &first, const tLongDate &last,
                    std::string_view currency = {});
// Whether a BudgetVc or RevBudgetVc exists for the account and object. Fast, as it only looks for a key.
bool IsBudgeted(std::string_view account, std::string_view object);

// Calculate the amount of each period, and the total. SpreadBudgetRows divides the yearly amount among the periods of
// the latest fiscal year in the budget. SpreadBudgetOverPeriods budgets what was posted on the account in each period,
// plus a percentage.
void SpreadBudgetRows(BudgetVc &budget);
void SpreadBudgetOverPeriods(RevBudgetVc &budget);
