// Productions: components are used up, and what they have cost goes into the items that are made. Nothing is posted.
#pragma once

#include "registers/ProdVc.h"

// Name, quantity and rows of the recipe take the place of those that the production has. An item with a number for each
// unit gets a row for each unit. False when there is no such recipe: then the production stays as it is.
bool LoadRecipeRows(ProdVc &production);
