// Productions: components are used up, and their cost becomes the cost of the items that are made. The ledger is only
// changed if the stock is valued at cost prices (ledger/stock/standardcost.h).
#pragma once

#include "registers/ProdVc.h"

// Replaces the production's rows and recipe name by those of its recipe. Also sets ProdQty if it is blank.
// Items with a serial number for each unit get a row for each unit. Returns false, and changes nothing, if
// the recipe does not exist.
bool LoadRecipeRows(ProdVc &production);
// Changes a production that makes its recipe once into one that makes the recipe `runs` times. Each unit with a serial
// number needs a row of its own. If there is no room for so many rows, the recipe is made fewer times. Returns how many
// times it is made.
m4val TakeRuns(ProdVc &production, const m4val &runs);
