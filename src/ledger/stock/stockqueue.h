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
