// A stock at standard cost: its goods count at the cost prices of their items, whatever they were bought for. What differs
// from that goes to an account of its own, "Cost differences"; a company without that account has no such stock.
//
// Documents take goods out at the cost price by themselves (stockcost.h). Here is the rest.
#pragma once

#include "core/date.h"
#include "registers/ItemVc.h"
#include "registers/ProdVc.h"

bool CountsAtCostPrice();

// The goods in stock follow when the cost price of their item has changed, by a ledger transaction of that day.
void FollowCostPrice(const ItemVc &item, const m4val &before, const tLongDate &day);
// What is made differs from what went into it.
void PostCostDifference(const ProdVc &production);
