// Budgets: what an account, or an object on it, is expected to get in each period.
#pragma once

#include "registers/BudgetVc.h"
#include "registers/RevBudgetVc.h"

constexpr std::size_t mostPeriods = 18; // the months of the longest fiscal year

// Its periods become the months from that day to the end of its fiscal year; twelve of them when there is none yet. What
// stands before the row stays, as this year does when the next one is planned below it.
template <class Budget> void GiveMonths(Budget &budget, tLongDate first, std::size_t row = 0);

// What the budget of exactly these objects expects from the first day to the last, in home currency or another one. A
// period is shared out by its days, and in whole cents, so that any two halves make the whole. An account that has only
// budgets of objects expects what they do.
template <class Budget>
m4val BudgetBetween(std::string_view account, std::string_view objects, const tLongDate &first, const tLongDate &last,
                    std::string_view currency = {});
// Whether there may be anything to expect, of either kind of budget; asks no more than a key.
bool IsBudgeted(std::string_view account, std::string_view object);

// They work out the value of each period anew, and the total. A budget spreads its yearly amount over its last fiscal year,
// by the weights of its distribution or evenly; a revised one changes what the account really got in the period by its
// percentage. Either adds the adjustment of the period.
void SpreadBudgetRows(BudgetVc &budget);
void SpreadBudgetOverPeriods(RevBudgetVc &budget);
