// Values that the windows of documents look up while the user types. A client asks its server for them, with one
// request for each call. Three more such calls are in other headers: LookupItemPrice (prices.h), GetExchangeRate
// (amounts.h) and GetCustomerCredit (modules/sales/credit.h).
#pragma once

#include "core/m4val.h"
#include "definitions/descriptions.h"
#include "registers/ShipVc.h"

// The quantities of an item at a location; if `location` is empty, at all locations together. For an item with a
// recipe, they are the units that can be made of its components.
struct ItemAmounts {
  bool found = false; // false: the item does not exist, and all amounts are blank
  m4val inStock = m4val::blank(), reserved = m4val::blank(), onPurchase = m4val::blank();
};
ItemAmounts GetItemAmounts(std::string_view item, std::string_view location, std::string_view recipe);

// Proposes in every row the quantity that is left to deliver, but no more than is in stock. Despite its name, it sets
// no costs.
void SetShipmentCosts(ShipVc &shipment);

str255 UserNameOf(std::string_view user); // empty when the user does not exist

// Sets the price of a row whose item has a percentage rule: a percentage of the other item rows. Returns this price, or
// blank without such a rule. Works for invoices, orders, quotations and contracts.
m4val ApplyRowPercentageRule(Register number, void *document, int row);
