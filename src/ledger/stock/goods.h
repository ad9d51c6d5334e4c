// Goods: what documents bring into the stock and take out of it.
//
// MovesOf lists the goods that a document moves. The item status (quantities.h), the stock queue (stockqueue.h) and the
// serial numbers are updated from this list.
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
  bool isComponent = false; // a component of the item in that row
};

// If a row has a recipe, the components are moved in place of the item.
std::vector<GoodsMove> MovesOf(const GoodsInVc &receipt);
std::vector<GoodsMove> MovesOf(const ShipVc &shipment);
std::vector<GoodsMove> MovesOf(const StockOutVc &issue);
std::vector<GoodsMove> MovesOf(const StockMovVc &movement);
std::vector<GoodsMove> MovesOf(const ProdVc &production);
std::vector<GoodsMove> MovesOf(const InvoiceVc &invoice);
std::vector<GoodsMove> MovesOfRows(const InvoiceVc &invoice); // without the list of its sources

// For an invoice whose rows only sum up orders or the work on a project: its list of sources, which names the items.
// Empty for other invoices.
Record<InvSourceVc> SourcesOf(const InvoiceVc &invoice);
// Whether the user has added this row to an invoice with a list of sources, so that the list does not have it.
bool IsMissingInSources(const InvoiceVc &invoice, const InvoiceVc::Row &row);

// The first location that is not empty, else the main location of the company.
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
