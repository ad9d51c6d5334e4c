// Stock movements: goods go from one location to another, where they may have another cost.
#pragma once

#include "ledger/books/posting.h"
#include "registers/StockMovVc.h"

// The cost of a unit at its new location: OldCost with the surcharge AddOn, in the movement's currency. The user may
// type another cost.
m4val NewCostOf(const StockMovVc &movement, const StockMovVc::Row &row);
// Whether the row's NewCost was worked out by NewCostOf(), and not typed by the user.
bool HasWorkedOutCost(const StockMovVc &movement, const StockMovVc::Row &row);

// Posts the goods from the stock account of one location to that of the other.
Posting PostingOf(const StockMovVc &movement);
