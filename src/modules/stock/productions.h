#pragma once

#include "registers/ProdVc.h"

// Name, quantity and rows of the recipe take the place of those that the production has. An item with a number for each
// unit gets a row for each unit. False when there is no such recipe: then the production has no rows.
bool LoadRecipeRows(ProdVc &production);
