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
  m4val unitCost; // in home currency
  // The currency of the purchase, and its exchange rate at that time.
  Str<5> currency = {};
  m4val rate = {};
};

// Calls `visit` for each lot, the newest first, until it returns false.
//
// - `location`: if empty, the whole company; transfers between its locations are then left out
// - `day`: later lots are left out; if empty, none are
// - `withoutReceipt`: the number of a goods receipt to be left out
void ForEachLot(std::string_view item, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &lot)> &visit, std::int32_t withoutReceipt = -1);

// Removes goods from `lots`: first from those with this unit cost, then in the order of the list. Returns the quantity
// removed at each unit cost.
std::vector<StockLot> TakeBack(std::span<StockLot> lots, const m4val &quantity, const m4val &unitCost);

// Whether the cost of goods is calculated for each location, and not for the whole company.
bool CostsPerLocation();
