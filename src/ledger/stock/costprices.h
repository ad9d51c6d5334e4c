// Cost prices of items follow what comes into the stock: the last cost, or the average of all that is there. Each item says
// which, or keeps the price that somebody entered.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/ProdVc.h"

// Once for each approved document, when its goods are in the item status.
void UpdateCostPrices(const GoodsInVc &receipt);
void UpdateCostPrices(const ProdVc &production);
