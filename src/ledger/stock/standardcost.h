// A company can value its stock at standard cost: at the cost prices of the items, whatever was paid for the goods. The
// differences are posted to the account "Cost differences" of the settings. If the settings have no such account, no
// differences are posted.
//
// The cost of goods that leave the stock is in stockcost.h. This file posts what else changes the value of the stock:
// new cost prices, and productions.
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
