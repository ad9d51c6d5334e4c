// How far orders have come, and the same counted anew from their deliveries and invoices.
#pragma once

#include "ledger/stock/quantities.h" // DelivState
#include "ledger/stock/toinvoice.h"

#include <map>
#include <set>

// What its rows will still bring, with VAT and rounded as its total is. In the currency of the order.
m4val OrderOpenValue(const OrderVc &order);

// By their numbers, also those of several orders and of projects.
std::set<std::int32_t> InvoicesOfOrder(std::int32_t order);

// What invoices that name their orders only in their lists of sources have taken: by order, then by its row.
using CollectedQuantities = std::map<std::int32_t, std::map<std::int32_t, m4val>>;
CollectedQuantities QuantitiesInSourceLists();

// They fill in the rows as the stores of the documents do (ledger/stock/quantities.h), and store nothing.
void CountShipments(OrderVc &order);
void CountInvoices(OrderVc &order, const CollectedQuantities &collected);
