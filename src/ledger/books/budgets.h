// Budgets: the amounts that an account, or an object on it, is expected to have in each period.
#pragma once

#include "registers/BudgetVc.h"
#include "registers/RevBudgetVc.h"

constexpr std::size_t mostPeriods = 18; // the months of the longest fiscal year

// Sets the periods of the budget to the months from `first` to the end of its fiscal year, or to twelve months if there
// is no such year yet. Rows above `row` stay: when the next year is planned, they are the months of this year.
template <class Budget> void GiveMonths(Budget &budget, tLongDate first, std::size_t row = 0);

// The budget for exactly these objects from the first day to the last, in home currency or in `currency`. If only some
// days of a period are in that time, they get their share of its amount, in whole cents. If an account only has budgets
// for single objects, its own budget is calculated from them.
template <class Budget>
m4val BudgetBetween(std::string_view account, std::string_view objects, const tLongDate &first, const tLongDate &last,
                    std::string_view currency = {});
// Whether a BudgetVc or RevBudgetVc exists for the account and object. Fast, as it only looks for a key.
bool IsBudgeted(std::string_view account, std::string_view object);

// These functions calculate the amount of each period and the total. SpreadBudgetRows spreads the yearly amount over
// the last fiscal year, by the weights of its distribution or evenly. SpreadBudgetOverPeriods takes what was posted on
// the account in each period and changes it by a percentage. Both add the adjustment of the period.
void SpreadBudgetRows(BudgetVc &budget);
void SpreadBudgetOverPeriods(RevBudgetVc &budget);
