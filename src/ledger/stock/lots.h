// Lots: the goods that one row of a goods receipt, a production or a stock movement has brought in, at their cost.
//
// The oldest goods leave the stock first (first in, first out), so the stock consists of the lots that came in last.
// The cost of goods that leave (stockcost.h) and the value of the stock (stockvalue.h) are both calculated from these
// lots, so that they agree.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/descriptions.h"

#include <functional>
#include <span>
#include <vector>

struct StockLot {
  Register source; // register of the document; 0 for goods that came in without a document
  std::int32_t number;
  tLongDate date;
  m4val quantity;
  m4val unitCost;       // in home currency
  Str<5> currency = {}; // the currency in which the goods were paid, and its exchange rate on that day
  m4val rate = {};
};

// Calls `visit` for each lot, the newest first, until it returns false. An empty `location` means the whole company:
// stock movements are left out then, as they only move goods within the company. Lots after `day` are left out; an
// empty `day` includes all lots. What the goods receipt `withoutReceipt` has brought in or removed is left out, too.
void ForEachLot(std::string_view item, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &lot)> &visit, std::int32_t withoutReceipt = -1);

// Removes goods from `lots`, for example because they are returned to their supplier. `lots` begins with the newest
// lot. The goods are taken first from lots with this unit cost, then from the newest lots, and last from goods that no
// document has brought in. Returns what was removed, with one part for each unit cost.
std::vector<StockLot> TakeBack(std::span<StockLot> lots, const m4val &quantity, const m4val &unitCost);

// Whether each location has its own lots. If not, all locations share the lots of the company.
bool CostsPerLocation();
