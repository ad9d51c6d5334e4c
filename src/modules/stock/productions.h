// Productions: components are used up, and their cost becomes the cost of the items that are made. The ledger is only
// changed if the stock is valued at cost prices (ledger/stock/standardcost.h).
#pragma once

#include "registers/ProdVc.h"

// Replaces the production's rows and recipe name by those of its recipe. Also sets ProdQty if it is blank.
// Items with a serial number for each unit get a row for each unit. Returns false, and changes nothing, if
// the recipe does not exist.
bool LoadRecipeRows(ProdVc &production);
// Turns a production with the rows of its recipe into one that makes the recipe `runs` times. Units with a serial
// number get a row each, so there may only be room for fewer times. Returns how many times the recipe is made.
m4val TakeRuns(ProdVc &production, const m4val &runs);
