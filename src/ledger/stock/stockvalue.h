// The value of goods in stock, now or on an earlier day: the cost of the lots that came in last.
//
//   const StockValue tents = ValueOfStock("TENT", {.location = "SHOP", .day = endOfYear});
#pragma once

#include "ledger/stock/lots.h"

#include <vector>

struct Valuation {
  Str<10> location = {};      // empty: all locations together
  tLongDate day = {};         // at the end of this day; empty: now
  bool atTodaysRates = false; // converts what was paid in another currency at today's rate
  // Values goods at purchase cost, even if the stock counts at cost prices (standardcost.h) or no lot covers them.
  bool asBought = false;
  std::int32_t withoutReceipt = -1; // the number of a goods receipt to be left out
};

struct StockValue {
  struct Layer {
    StockLot lot; // with the quantity still in stock, and the cost at which it is valued
    m4val value;
  };

  m4val quantity;
  m4val value;                    // 0 for a quantity of 0 or less; blank when nothing is known about the cost
  std::vector<Layer> layers = {}; // the newest first, without units that no lot covers

  m4val unitCost() const { return quantity > 0 && !value.isBlank() ? value / quantity : m4val::blank(); }
};

// The value of what is in stock. If locations have their own costs, the value for all locations is the sum of them, as
// it is on their accounts.
StockValue ValueOfStock(std::string_view item, const Valuation &valuation = {});
// The value of this quantity, as if it were what is in stock.
StockValue FifoCostOfQuantity(std::string_view item, const m4val &quantity, const Valuation &valuation = {});
// The lots that are in stock now at the location at which the document moves its goods, the newest first.
std::vector<StockLot> LotsInStock(std::string_view item, std::string_view documentLocation);
