// Budgets: what an account, or an object on it, is expected to get in each period.
#pragma once

#include "registers/BudgetVc.h"
#include "registers/RevBudgetVc.h"

constexpr std::size_t mostPeriods = 18; // the months of the longest fiscal year

// Its periods become the months from that day to the end of its fiscal year; twelve of them when there is none yet.
template <class Budget> void GiveMonths(Budget &budget, tLongDate first);

// What the budget of exactly these objects expects from the first day to the last. A period is shared out by its days, and
// in whole cents, so that any two halves make the whole.
template <class Budget>
m4val BudgetBetween(std::string_view account, std::string_view objects, const tLongDate &first, const tLongDate &last);

// They work out the value of each period anew, and the total. A budget spreads its yearly amount by the weights of its
// distribution; a revised one changes what the account really got in the period by its percentage. Either adds the
// adjustment of the period.
void SpreadBudgetRows(BudgetVc &budget);
void SpreadBudgetOverPeriods(RevBudgetVc &budget);
