// Stock movements: goods go from one location to another, where they may have another cost.
#pragma once

#include "ledger/books/posting.h"
#include "registers/StockMovVc.h"

// What a unit costs at its destination unless somebody types it: OldCost with the add-on, in the movement's currency.
m4val NewCostOf(const StockMovVc &movement, const StockMovVc::Row &row);
// Whether that is the cost which the row has.
bool HasWorkedOutCost(const StockMovVc &movement, const StockMovVc::Row &row);

// From the stock account of one location to that of the other.
Posting PostingOf(const StockMovVc &movement);
