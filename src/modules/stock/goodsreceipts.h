// Goods receipts: what has arrived from a supplier, and what it has cost.
#pragma once

#include "ledger/books/posting.h"
#include "registers/GoodsInVc.h"

// The stock gets what the goods have cost. What of that is freight, duty and the like is owed to others, the rest to the
// supplier, whose invoice is still to come.
Posting PostingOf(const GoodsInVc &receipt);

// What a unit costs by its price, the rate and the surcharges.
void WorkOutCost(const GoodsInVc &receipt, GoodsInVc::Row &row);
// The same, and the rate of the day and the names of the items, where somebody has left them out.
void CompleteGoodsReceipt(GoodsInVc &receipt);
