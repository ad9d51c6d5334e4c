// Lots: the goods that one row of a goods receipt, a production or a stock movement has brought in, at their cost.
//
// A stock consists of the lots that came in last. What leaves it (stockcost.h) and what it is worth (stockvalue.h) are both
// read from here, so that they agree.
#pragma once

#include "core/date.h"
#include "core/m4val.h"
#include "definitions/descriptions.h"

#include <functional>
#include <span>
#include <vector>

struct StockLot {
  Register source; // of the document; 0 for goods in stock that none has brought
  std::int32_t number;
  tLongDate date;
  m4val quantity;
  m4val unitCost;       // in home currency
  Str<5> currency = {}; // in which it was paid, and at which rate
  m4val rate = {};
};

// The newest first, for as long as `visit` answers true. Without a location they are the lots of the whole company, in
// which goods that only move are nothing new. Those after the day are left out, unless it is empty, and so is all that one
// goods receipt has brought or taken.
void ForEachLot(std::string_view item, std::string_view location, const tLongDate &day,
                const std::function<bool(const StockLot &lot)> &visit, std::int32_t withoutReceipt = -1);

// Goods that go back to where they came from are those of the newest lots at that cost, and else the newest. The lots, the
// newest first, lose them. The answer is what they were: a part for each cost. Goods without a source came from nowhere, so
// they go when nothing else is left.
std::vector<StockLot> TakeBack(std::span<StockLot> lots, const m4val &quantity, const m4val &unitCost);

// Whether each location has lots of its own, and not a share in those of the company.
bool CostsPerLocation();
