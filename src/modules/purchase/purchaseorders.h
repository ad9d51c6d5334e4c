// A purchase order can be changed until it is ordered from the supplier (OKFlag). Goods receipts then add to
// ReceivedQty in its rows (ledger/stock/quantities.h). It is closed when no more goods are expected.
//
//   purchaseorders.cpp       a purchase order from its defaults to the invoice that is made from it
//   purchaseordertyping.cpp  the rules that run when a field is typed
//   ordering.cpp             jobs that make purchase orders, for sales orders and for the stock
#pragma once

#include "database/records/rules.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"
#include "registers/POVc.h"
#include "registers/SupplierVc.h"

// Copies name, address, terms and codes of the supplier into the order.
void TakeSupplier(POVc &order, const SupplierVc &supplier);
// Copies the fields of the supplier in VECode into the order, and shows his WarnText to the user. Returns false if
// there is no such supplier.
bool CopySupplierToRecord(POVc &order);

// Fills in codes, text, price and units of an item as its supplier sells it, in the currency of the order. The quantity
// is not changed.
void TakeItem(POVc::Row &row, const POVc &order, const ItemVc &item, const ItemSupplierVc &source);
// Copies the supplier's name and price for the item into the row. For an item that he is not known to sell, copies the
// name and the cost price of the item itself.
void TakeItem(POVc::Row &row, const POVc &order, const ItemVc &item);
// Notes that explain an item to the supplier, stored in ItemSupplierVc. A purchase order has them in rows below the
// item. HasFurtherTexts() returns true if they are there and nobody has changed them.
std::string_view FurtherText(const ItemSupplierVc::Row &text);
bool HasFurtherTexts(std::span<const POVc::Row> below, std::span<const ItemSupplierVc::Row> texts);
// How many units of an item the supplier has in one pack. His price is for one pack. Blank if he sells single units.
m4val UnitsInPack(const ItemVc &item, const ItemSupplierVc &source);
// Converts the cost of one unit to a supplier's price, which is the price of a pack. If the item has a PriceQty, such
// as 100, the price is for that many packs.
m4val PriceFromCost(const m4val &unitCost, const ItemVc &item, const m4val &unitsInPack);
// Converts the cost of one unit to the supplier's price, in his currency at today's exchange rate.
m4val PriceFromCost(const m4val &unitCost, const ItemVc &item, const ItemSupplierVc &source);
// Converts a price from home currency, at that exchange rate. Rounded to 5 decimals, as prices are.
m4val PriceInCurrency(const m4val &price, const m4val &rate);
m4val RateOf(const POVc &order); // ExchRate, else the rate of the order's date

// Sets StockQty, then calculates Sum from it.
void WorkOutRow(POVc::Row &row);
void SetStockQty(POVc::Row &row); // sets StockQty, the number of packs that are ordered
void SetSum(POVc::Row &row);      // sets Sum: packs times price, less the discount

RegisterRules PurchaseOrderTyping(); // the rules that run when a field is typed

// Actions and jobs call this before they store a changed purchase order, as they store it without its business rules.
// Updates the order's status, and the quantities of its items that are on their way.
void EnterChangedOrder(POVc &order, const POVc &stored);
