// Goods receipts: what has arrived from a supplier, and what it has cost.
#pragma once

#include "database/records/rules.h"
#include "ledger/books/posting.h"
#include "registers/GoodsInVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"

// The stock gets what the goods have cost. What of that is freight, duty and the like is owed to others, the rest to the
// supplier, whose invoice is still to come.
Posting PostingOf(const GoodsInVc &receipt);
m4val OwedForGoods(const GoodsInVc &receipt); // to the supplier, at the rate of the receipt

// What a unit costs by its price, the rate and the surcharges.
void WorkOutCost(const GoodsInVc &receipt, GoodsInVc::Row &row);
void TakeRate(GoodsInVc &receipt); // that of its day
// Supplier, currency and rate of the order that it receives.
void TakeOrder(GoodsInVc &receipt, const POVc &order);
// A row that has only its item gets what was ordered. False: the receipt has no order, or that has no such item.
bool TakeOrdered(const GoodsInVc &receipt, GoodsInVc::Row &row);
// The cost price of an item, in the currency of the receipt.
m4val CostPriceIn(const GoodsInVc &receipt, const ItemVc &item);
RegisterRules GoodsReceiptTyping(); // what follows from its fields
// The same, and the rate of the day and the names of the items, where somebody has left them out.
void CompleteGoodsReceipt(GoodsInVc &receipt);
