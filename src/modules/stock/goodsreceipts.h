// Goods receipts: what has arrived from a supplier, and what it has cost.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"

// Posts the cost of the goods to the stock accounts. The part for freight, duty and other extra costs is credited to
// accounts of its own. The rest is owed to the supplier, whose invoice is still to come.
Posting PostingOf(const GoodsInVc &receipt);
m4val OwedForGoods(const GoodsInVc &receipt); // what we owe the supplier, at the exchange rate of the receipt

// Sets the UnitCost of a row from its price, the exchange rate and the surcharges.
void WorkOutCost(const GoodsInVc &receipt, GoodsInVc::Row &row);
void TakeRate(GoodsInVc &receipt); // sets ExchRate to the rate of the receipt's date
// Copies the supplier, currency, exchange rate and location from the purchase order.
void TakeOrder(GoodsInVc &receipt, const POVc &order);
// Fills in a row from the purchase order's row with the same item. Returns false if there is no order, or if the order
// does not have the item.
bool TakeOrdered(const GoodsInVc &receipt, GoodsInVc::Row &row);
// The cost price of an item, in the currency of the receipt.
m4val CostPriceIn(const GoodsInVc &receipt, const ItemVc &item);
RegisterRules GoodsReceiptTyping(); // the rules that run when the user types a field
// Fills in what the receipt lacks: its exchange rate, the names of its items, and their unit costs.
void CompleteGoodsReceipt(GoodsInVc &receipt);
