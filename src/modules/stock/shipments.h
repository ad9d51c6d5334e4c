// Deliveries (ShipVc), and the cost of the delivered goods.
#pragma once

#include "ledger/books/objects.h"
#include "ledger/books/posting.h"
#include "registers/InvoiceVc.h"
#include "registers/OrderVc.h"
#include "registers/ShipVc.h"

#include <set>
#include <vector>

// Goods that a row takes out of the stock: its item, or one of the item's components. The costs of a row's goods add up
// to its quantity times UnitCost.
struct ShippedGoods {
  int row;
  Str<20> item;
  Str<10> costAccount, stockAccount;
  m4val cost = {};
};
std::vector<ShippedGoods> GoodsShippedBy(const ShipVc &shipment);
std::vector<ShippedGoods> GoodsToPost(const ShipVc &shipment); // the goods whose cost the invoice still has to post
Str<10> CostAccountOf(std::string_view item);                  // for the cost of delivered goods
ObjectList ObjectsOfDeliveredCost(const ShipVc &shipment, const ShippedGoods &goods); // the cost centres and projects

// For a delivery from another program: fills in missing data from its order.
void CompleteShipment(ShipVc &shipment);

// Whether all goods of the order were delivered, and no delivery is still a draft. Another delivery of this order can
// then only be for goods that the customer returns.
bool HasAllGone(const OrderVc &order);

// Shows the numbers of the order's draft deliveries. Returns false if there are none.
bool ShowDraftDeliveries(const OrderVc &order);

// Posts the cost of the goods from the stock accounts to the cost of sales. If PostsItsCost() is false, the invoice of
// the order does it instead.
Posting PostingOf(const ShipVc &shipment);
bool PostsItsCost(const ShipVc &shipment);

// The orders whose deliveries are on the invoice: one order, or several on a collective invoice.
std::set<std::int32_t> OrdersOnInvoice(const InvoiceVc &invoice);

// The deliveries whose cost this invoice posts. For a draft, these are the deliveries of its orders whose cost is not
// posted yet. For an approved invoice, these are the deliveries whose cost it has posted.
std::vector<Record<ShipVc>> DeliveriesPostedBy(const InvoiceVc &invoice);
