// A stock at standard cost: its goods are valued at the cost prices of their items, whatever they were bought for. The
// differences are posted to an account of their own, "Cost differences". If a company has not set that account, it has
// no such stock.
//
// Goods that leave the stock at the cost price are in stockcost.h. This file posts what else changes the value of the
// stock.
#pragma once

#include "core/date.h"
#include "registers/ItemVc.h"
#include "registers/ProdVc.h"

bool CountsAtCostPrice();

// When the cost price of an item has changed, posts the change in value of its goods in stock, in a ledger transaction
// of that day.
void FollowCostPrice(const ItemVc &item, const m4val &before, const tLongDate &day);
// Posts the difference between the cost of what was made and the cost of its components.
void PostCostDifference(const ProdVc &production);
