// The value of a delivery for the customer. The rows of a delivery have no prices, so the prices of its order are used.
#pragma once

#include "registers/OrderVc.h"
#include "registers/ShipVc.h"

// In the order's currency. Rows that do not refer to a row of the order have no value.
struct DeliveryValue {
  m4val rows;  // without VAT
  m4val total; // to pay, rounded like the total of the order
};
DeliveryValue DeliveryValueAtOrderPrices(const ShipVc &shipment, const OrderVc &order);
