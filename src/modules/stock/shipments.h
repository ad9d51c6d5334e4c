// What a shipment costs the company: its goods, as the stock has valued them.
#pragma once

#include "ledger/books/posting.h"
#include "registers/ShipVc.h"

#include <vector>

// The item of a row, or one of its components. Those of a row add up to its quantity at its UnitCost.
struct ShippedGoods {
  int row;
  Str<20> item;
  Str<10> costAccount, stockAccount;
  m4val cost = {};
};
std::vector<ShippedGoods> GoodsShippedBy(const ShipVc &shipment);

// From the stock to the cost of sales.
Posting PostingOf(const ShipVc &shipment);
