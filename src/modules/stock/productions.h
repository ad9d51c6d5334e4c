// Productions: components are used up, and what they have cost goes into the items that are made. Nothing is posted.
#pragma once

#include "registers/ProdVc.h"

// Name and rows of the recipe take the place of those that the production has, and its quantity where that has none. An
// item with a number for each unit gets a row for each unit. False when there is no such recipe: then the production stays
// as it is.
bool LoadRecipeRows(ProdVc &production);
// So many runs of the recipe whose rows it has. Units with a number of their own get a row each, and only as many runs as
// there is room for. The answer is how many those are.
m4val TakeRuns(ProdVc &production, const m4val &runs);
