// Updates the cost prices of items when goods come into the stock. CostPriceMode of the item decides: the last cost,
// the average cost of all goods in stock, or a price that only the user changes.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/ProdVc.h"

// Call this once for each approved document, after its goods have been added to the quantity in stock.
void UpdateCostPrices(const GoodsInVc &receipt);
void UpdateCostPrices(const ProdVc &production);
