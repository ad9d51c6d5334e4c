// Purchase orders. One can be changed until it is ordered from the supplier; goods receipts then tell its rows what has
// arrived (ledger/stock/quantities.h), and it is closed when nothing more is expected.
//
//   purchaseorders.cpp       the life of a purchase order, and the invoice that is made from it
//   purchaseordertyping.cpp  what follows from its fields
//   ordering.cpp             the jobs that make them, for sales orders and for the stock
#pragma once

#include "database/records/rules.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"
#include "registers/SupplierVc.h"

// Name, address, terms and codes of the supplier go into the order.
void TakeSupplier(POVc &order, const SupplierVc &supplier);
// The same for the one that it names, and the user is shown what to mind about him. False when there is no such supplier.
bool CopySupplierToRecord(POVc &order);

// Codes, text, price and units of an item as its supplier sells it, in the currency of the order. The quantity stays.
void TakeItem(POVc::Row &row, const POVc &order, const ItemVc &item, const ItemSupplierVc &source);
// What the supplier of the order is not known to sell is ordered by its own name, at its cost price.
void TakeItem(POVc::Row &row, const POVc &order, const ItemVc &item);
// What he is to read below an item, in rows of their own, and whether it stands there as nobody has changed it.
std::string_view FurtherText(const ItemSupplierVc::Row &text);
bool HasFurtherTexts(std::span<const POVc::Row> below, std::span<const ItemSupplierVc::Row> texts);
// How many units of an item he has in one pack, for which his price is. Blank: he sells them one by one.
m4val UnitsInPack(const ItemVc &item, const ItemSupplierVc &source);
// A cost is that of one unit, and a supplier's price that of so many packs as the item's own price is for.
m4val PriceFromCost(const m4val &unitCost, const ItemVc &item, const m4val &unitsInPack);
// The same in his currency, at today's rate.
m4val PriceFromCost(const m4val &unitCost, const ItemVc &item, const ItemSupplierVc &source);
// From home currency into one with that rate, to as many decimals as prices have.
m4val PriceInCurrency(const m4val &price, const m4val &rate);
m4val RateOf(const POVc &order); // its own, else that of its day

// From the quantity: that in packs, and the sum.
void WorkOutRow(POVc::Row &row);
void SetStockQty(POVc::Row &row); // the quantity in packs
void SetSum(POVc::Row &row);      // from that

RegisterRules PurchaseOrderTyping(); // what follows from its fields

// For actions and jobs, which store without rules: what is on its way follows, and the state of the order.
void EnterChangedOrder(POVc &order, const POVc &stored);
