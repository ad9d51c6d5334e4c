// The value of goods in stock, now or on an earlier day (first in, first out).
//
//   const StockValue tents = ValueOfStock("TENT", {.location = "SHOP", .day = endOfYear});
#pragma once

#include "ledger/stock/lots.h"

#include <vector>

struct Valuation {
  Str<10> location = {};      // empty: all locations together
  tLongDate day = {};         // at the end of this day; empty: now
  bool atTodaysRates = false; // converts what was paid in another currency at today's rate
  // Values the goods at what was paid for them, even if the company values its stock at the items' CostPrice.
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
  std::vector<Layer> layers = {}; // one for each lot in stock, the newest first; goods from a stock count may lack one

  m4val unitCost() const { return quantity > 0 && !value.isBlank() ? value / quantity : m4val::blank(); }
};

// The value of what is in stock. If locations have their own costs, the value for all locations is the sum of the
// values at each location, as on their stock accounts.
StockValue ValueOfStock(std::string_view item, const Valuation &valuation = {});
// The value of this quantity if it were the whole stock of the item. The oldest goods leave the stock first, so these
// are the goods that came in last.
StockValue FifoCostOfQuantity(std::string_view item, const m4val &quantity, const Valuation &valuation = {});
// The lots that are now in stock at the location of a document (`documentLocation`), the newest first.
std::vector<StockLot> LotsInStock(std::string_view item, std::string_view documentLocation);
