// Goods: what documents bring into the stock and take out of it.
//
// Everything that keeps quantities asks here what a document moves: the item status (quantities.h), the stock queue, by
// which goods have their cost (stockcost.h), and the serial numbers.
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
  std::int16_t row = 0;     // of the document, from 0
  bool countsNow = true;    // false: they moved with another document, as goods of an order do with its shipment
  bool isComponent = false; // of the item that the row names
};

// Items that have a recipe in their row move as their components.
std::vector<GoodsMove> MovesOf(const GoodsInVc &receipt);
std::vector<GoodsMove> MovesOf(const ShipVc &shipment);
std::vector<GoodsMove> MovesOf(const StockOutVc &issue);
std::vector<GoodsMove> MovesOf(const StockMovVc &movement);
std::vector<GoodsMove> MovesOf(const ProdVc &production);
std::vector<GoodsMove> MovesOf(const InvoiceVc &invoice);
std::vector<GoodsMove> MovesOfRows(const InvoiceVc &invoice); // whatever is listed beside it

// An invoice whose rows only sum up orders, or the work on a project, has their items listed beside it. Others have none.
Record<InvSourceVc> SourcesOf(const InvoiceVc &invoice);
// Somebody has added the row to such an invoice: the list does not know it.
bool IsMissingInSources(const InvoiceVc &invoice, const InvoiceVc::Row &row);

// The first location that is named, else the main one of the company.
Str<10> StockLocation(std::string_view first = {}, std::string_view second = {});
// Whether quantities are kept of it: items of the types "stocked" and "made of components", not services and the like.
bool IsKeptInStock(const ItemVc &item);
bool IsKeptInStock(std::string_view item);
// Whether it comes with a goods receipt. Those of Estonia and Poland have no services.
bool IsReceived(const ItemVc &item);

// ---- serial numbers -------------------------------------------------------------------------------------------------

bool HasSerialNumbers(std::string_view item);
bool IsSerialNumberInStock(std::string_view item, std::string_view serialNumber, std::string_view location,
                           const m4val &quantity);
bool SerialNumberStockAtLeast(std::string_view item, std::string_view serialNumber, const m4val &quantity); // anywhere

// Why so many of an item cannot leave the location under that serial number, as the number of a message; 0 when they can.
// A quantity below 0 comes back.
int FaultOfSerialNumber(const ItemVc &item, std::string_view serialNumber, std::string_view location,
                        const m4val &leaving);
