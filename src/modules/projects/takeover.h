// Imports budgets from other programs, which store the work on a project in its budgets. What is planned becomes
// rows of the project's budget, and work that was done becomes project transactions. The imported records
// themselves are not stored.
#pragma once

#include "registers/CostBudgetVc.h"
#include "registers/TimeBudgetVc.h"

void TakeOver(const TimeBudgetVc &budget);
void TakeOver(const CostBudgetVc &budget);
