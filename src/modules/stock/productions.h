// Productions: components are used up, and their cost becomes the cost of the items that are made. The ledger is only
// changed if the stock is valued at cost prices (ledger/stock/standardcost.h).
#pragma once

#include "registers/ProdVc.h"

// Replaces the rows of the production by those of its recipe, and fills in ProdQty if it is blank. Returns false, and
// changes nothing, if the recipe does not exist.
bool LoadRecipeRows(ProdVc &production);
// Repeats the recipe `runs` times in this production. Returns a smaller number if there is no room for so many rows.
m4val TakeRuns(ProdVc &production, const m4val &runs);
