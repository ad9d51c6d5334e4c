// The stock queue lists everything that has ever entered or left the stock, once for each document and item. It gives
// the stock on an earlier day, and the costs of goods are calculated from it. Each serial number also has its own stock
// and history.
#pragma once

#include "ledger/stock/goods.h"

// Adds the goods of an approved document to the stock queue, which lists everything that has entered or left the stock.
// Only EnterQuantities calls this, once for each document.
void EnterInStockQueue(const GoodsInVc &receipt);
void EnterInStockQueue(const ShipVc &shipment);
void EnterInStockQueue(const StockOutVc &issue);
void EnterInStockQueue(const StockMovVc &movement);
void EnterInStockQueue(const ProdVc &production);
void EnterInStockQueue(const InvoiceVc &invoice);
