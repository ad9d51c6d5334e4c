// Budgets from programs that keep the work on a project in them. What is planned there becomes rows of the project's
// budget, and what was registered becomes project transactions. The records themselves are not stored.
#pragma once

#include "registers/CostBudgetVc.h"
#include "registers/TimeBudgetVc.h"

void TakeOver(const TimeBudgetVc &budget);
void TakeOver(const CostBudgetVc &budget);
