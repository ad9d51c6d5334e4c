// How much of an order was delivered and invoiced, and functions that count this again from the documents.
#pragma once

#include "ledger/stock/quantities.h" // for DelivState
#include "ledger/stock/toinvoice.h"

#include <map>
#include <set>

// What is still to be invoiced of the order, with VAT and rounded like its total, in the currency of the order.
m4val OrderOpenValue(const OrderVc &order);

// The numbers of all invoices for the order, also of those that are for several orders or for a project.
std::set<std::int32_t> InvoicesOfOrder(std::int32_t order);

// The quantities on invoices for several orders or for a project, by order number and index of the order row. Such an
// invoice names its orders only in its list of sources (InvSourceVc).
using CollectedQuantities = std::map<std::int32_t, std::map<std::int32_t, m4val>>;
CollectedQuantities QuantitiesInSourceLists();

// These functions work out again how much of each order row was delivered and invoiced. They add up the deliveries or
// invoices of the order. They change `order`, but do not store it.
void CountShipments(OrderVc &order);
void CountInvoices(OrderVc &order, const CollectedQuantities &collected);
