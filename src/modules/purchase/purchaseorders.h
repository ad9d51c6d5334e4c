// Purchase orders. One can be changed until it is ordered from the supplier; goods receipts then tell its rows what has
// arrived (ledger/stock/quantities.h), and it is closed when nothing more is expected.
//
//   purchaseorders.cpp  the life of a purchase order, and the invoice that is made from it
//   ordering.cpp        the jobs that make them, for sales orders and for the stock
#pragma once

#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"

// Name, address, terms and codes of the supplier go into the order, and the user is shown what to mind about him. False,
// and no change, when there is no such supplier.
bool CopySupplierToRecord(POVc &order);

// Codes, text, price and units of an item as its supplier sells it. The quantity stays.
void TakeItem(POVc::Row &row, const POVc &order, const ItemVc &item, const ItemSupplierVc &source);
// From the quantity in the supplier's units: that in the units of the stock, and the sum.
void WorkOutRow(POVc::Row &row);
void SetSum(POVc::Row &row); // from the quantity in the units of the stock

// For actions and jobs, which store without rules: what is on its way follows, and the state of the order.
void EnterChangedOrder(POVc &order, const POVc &stored);
