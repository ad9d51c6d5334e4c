// What the windows of documents ask while the user types. Each question is one call with plain operands, so that a client
// has it answered by one request. Three more stand with their subjects: LookupItemPrice (prices.h), GetExchangeRate
// (amounts.h) and GetCustomerCredit (modules/sales/credit.h).
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"
#include "registers/ShipVc.h"

// Of an item at a location, or at all together when that is empty. With a recipe they tell for how many its components
// are enough.
struct ItemAmounts {
  bool found = false; // else all are blank
  m4val inStock = m4val::blank(), reserved = m4val::blank(), onPurchase = m4val::blank();
};
ItemAmounts GetItemAmounts(std::string_view item, std::string_view location, std::string_view recipe);

// Proposes on every row as much as is left to ship and in stock.
void SetShipmentCosts(ShipVc &shipment);

str255 UserNameOf(std::string_view user); // empty when there is none

// Prices a row of an invoice, order, quotation or contract as a percentage of its other item rows, by the rule of the row's
// item. The answer is that price. Without such a rule it is blank, and the row stays as it is.
m4val ApplyRowPercentageRule(Register number, void *document, int row);
