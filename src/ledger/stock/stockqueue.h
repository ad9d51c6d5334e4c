// The stock queue lists what has ever entered and left the stock, each document once for an item. It tells what was in
// stock on a day, and goods have their cost by it. Beside it every serial number has its own stock and history.
#pragma once

#include "ledger/stock/goods.h"

// An approved document, once, when the item status has its goods. Part of EnterQuantities.
void EnterInStockQueue(const GoodsInVc &receipt);
void EnterInStockQueue(const ShipVc &shipment);
void EnterInStockQueue(const StockOutVc &issue);
void EnterInStockQueue(const StockMovVc &movement);
void EnterInStockQueue(const ProdVc &production);
void EnterInStockQueue(const InvoiceVc &invoice);

// What invoices of some days sold of an item, to one customer or to all. Credit notes count below 0.
struct ItemSales {
  m4val quantity, sum, margin; // the sum in home currency
};
ItemSales SumItemSales(std::string_view item, std::string_view customer, const tLongDate &first, const tLongDate &last);
