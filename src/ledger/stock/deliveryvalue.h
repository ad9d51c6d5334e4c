// What a delivery is worth to the customer. Its rows have no prices: those of its order count.
#pragma once

#include "registers/OrderVc.h"
#include "registers/ShipVc.h"

// In the order's currency. Rows that name no row of the order are worth nothing.
struct DeliveryValue {
  m4val rows;  // without VAT
  m4val total; // to pay, rounded as that of the order is
};
DeliveryValue DeliveryValueAtOrderPrices(const ShipVc &shipment, const OrderVc &order);
