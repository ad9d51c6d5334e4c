// Shipments, and what they cost the company: their goods, as the stock has valued them.
#pragma once

#include "ledger/books/objects.h"
#include "ledger/books/posting.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"

#include <set>
#include <vector>

// The item of a row, or one of its components. Those of a row add up to its quantity at its UnitCost.
struct ShippedGoods {
  int row;
  Str<20> item;
  Str<10> costAccount, stockAccount;
  m4val cost = {};
};
std::vector<ShippedGoods> GoodsShippedBy(const ShipVc &shipment);
std::vector<ShippedGoods>
GoodsToPost(const ShipVc &shipment);          // with its invoice: without what an earlier one has posted
Str<10> CostAccountOf(std::string_view item); // to which its deliveries go
ObjectList ObjectsOfDeliveredCost(const ShipVc &shipment, const ShippedGoods &goods); // that it has there

// Fills in what another program has left out.
void CompleteShipment(ShipVc &shipment);

// Nothing is left to ship, or waits on a shipment: the next one is for what comes back.
bool HasAllGone(const OrderVc &order);

// Names the shipments of the order that wait for their approval. False: there are none.
bool ShowDraftDeliveries(const OrderVc &order);

// From the stock to the cost of sales. Where the company wants it so, the invoice of the order does it instead.
Posting PostingOf(const ShipVc &shipment);
bool PostsItsCost(const ShipVc &shipment);

// Those of which it bills deliveries: one, or all that it sums up.
std::set<std::int32_t> OrdersOnInvoice(const InvoiceVc &invoice);

// The deliveries of which this invoice posts the cost: those of its orders that nobody has posted, or, once it is approved,
// those that it has posted.
std::vector<Record<ShipVc>> DeliveriesPostedBy(const InvoiceVc &invoice);
