// Imports budgets from programs in which a budget also has the work that was done. The planned quantities become rows
// of the project's budget, and the work becomes project transactions. The imported records themselves are not stored.
#pragma once

#include "registers/CostBudgetVc.h"
#include "registers/TimeBudgetVc.h"

void TakeOver(const TimeBudgetVc &budget);
void TakeOver(const CostBudgetVc &budget);
