// Goods: what documents bring into the stock and take out of it.
//
// MovesOf lists the goods that a document moves. This list is used to update the quantities in stock (quantities.h),
// the stock queue (stockqueue.h) and the serial numbers.
#pragma once

#include "registers/GoodsInVc.h"
#include "registers/InvSourceVc.h"
#include "registers/InvoiceVc.h"
#include "registers/ItemVc.h"
#include "registers/ProdVc.h"
#include "registers/ShipVc.h"
#include "registers/StockMovVc.h"
#include "registers/StockOutVc.h"

#include <vector>

struct GoodsMove {
  Str<20> item;
  Str<10> location;
  m4val quantity; // below 0: the goods leave
  Str<30> serialNumber = {};
  std::int16_t row = 0;     // index of the document's row, from 0
  bool countsNow = true;    // false: the goods moved with another document, such as the delivery of an order
  bool isComponent = false; // the goods are a component of the item in the document's row
};

// If a row has a recipe, the list has its components in place of the item.
std::vector<GoodsMove> MovesOf(const GoodsInVc &receipt);
std::vector<GoodsMove> MovesOf(const ShipVc &shipment);
std::vector<GoodsMove> MovesOf(const StockOutVc &issue);
std::vector<GoodsMove> MovesOf(const StockMovVc &movement);
std::vector<GoodsMove> MovesOf(const ProdVc &production);
std::vector<GoodsMove> MovesOf(const InvoiceVc &invoice);
// The goods in the rows of the invoice. They are needed to work out the cost of each row.
std::vector<GoodsMove> MovesOfRows(const InvoiceVc &invoice);

// An invoice can be made from projects or several orders. Then its rows only have sums. Returns the list of the order
// rows and work that it was made from, with their items. Empty for other invoices.
Record<InvSourceVc> SourcesOf(const InvoiceVc &invoice);
// For an invoice that was made from projects or several orders: whether the user has added this row himself.
bool IsMissingInSources(const InvoiceVc &invoice, const InvoiceVc::Row &row);

// The code of a stock location: `first`, or `second` if `first` is empty. If both are empty, it is the main location of
// the company.
Str<10> StockLocation(std::string_view first = {}, std::string_view second = {});
// Whether the item has quantities in stock: items of the types "stocked" and "made of components", not services and the
// like.
bool IsKeptInStock(const ItemVc &item);
bool IsKeptInStock(std::string_view item);
// Whether the item can be on a goods receipt. In Estonia and Poland, goods receipts have no services.
bool IsReceived(const ItemVc &item);

// ---- serial numbers -------------------------------------------------------------------------------------------------

bool HasSerialNumbers(std::string_view item);
bool IsSerialNumberInStock(std::string_view item, std::string_view serialNumber, std::string_view location,
                           const m4val &quantity);
// Whether all locations together have at least this quantity under the serial number.
bool SerialNumberStockAtLeast(std::string_view item, std::string_view serialNumber, const m4val &quantity);

// Checks whether the quantity `leaving` of an item can leave the location under that serial number. If `leaving` is
// below 0, the goods come back. Returns 0, or the number of a message that says why not.
int FaultOfSerialNumber(const ItemVc &item, std::string_view serialNumber, std::string_view location,
                        const m4val &leaving);
