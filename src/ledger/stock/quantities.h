// Quantities: how much of an item is in stock, reserved, and still to come, and how much of an order is delivered and
// invoiced.
//
// Every document that changes them is entered when it is stored, and taken back when it is changed or deleted. The rules
// that do it stand in quantityrules.cpp and run for all documents, so that their modules have nothing to do. Only a record
// action, which stores without rules, calls EnterQuantities itself.
#pragma once

#include "core/date.h"
#include "ledger/stock/goods.h"
#include "registers/ItemStatusVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"

#include <map>
#include <string>

// ---- asking ---------------------------------------------------------------------------------------------------------

// At a location, or of all together when it is empty. Everything is 0 where nothing is known.
ItemStatusVc GetStockLevel(std::string_view item, std::string_view location = {});
// At the end of that day, or now for an empty date.
m4val GetStockLevelAtDate(std::string_view item, std::string_view location, const tLongDate &date);

// ---- entering documents -----------------------------------------------------------------------------------------------

// What the document changes now that it is stored; `stored` is what it was before, null for a new one. An approved
// document is final: goods that it moved have moved, and its number in the stock queue says so.
void EnterQuantities(const GoodsInVc &receipt, const GoodsInVc *stored);
void EnterQuantities(const ShipVc &shipment, const ShipVc *stored);
void EnterQuantities(const StockOutVc &issue, const StockOutVc *stored);
void EnterQuantities(const StockMovVc &movement, const StockMovVc *stored);
void EnterQuantities(const ProdVc &production, const ProdVc *stored);
void EnterQuantities(const InvoiceVc &invoice, const InvoiceVc *stored);

// What an order has in the field of that name.
namespace DelivState {
constexpr std::int16_t toInvoice = 0, nothingDelivered = 1, allInvoiced = 2; // all that was delivered
}

// How far an order has come, in the fields that lists and searches use, from the quantities of its rows.
void UpdateOrderStatus(OrderVc &order);
void UpdateOrderStatus(POVc &order);

// Collects what documents change, and stores every item status and every order once:
//
//   QuantityChanges changes;
//   changes.takeBack(stored);
//   changes.post(order);
//   changes.store();
class QuantityChanges {
public:
  QuantityChanges() = default;
  // Of that item alone, also when quantities of it are only kept from now on.
  explicit QuantityChanges(std::string_view item) : onlyOf_(item) {}

  template <class T> void post(const T &document) {
    count(document, false);
    countInOrder(document, false);
  }
  template <class T> void takeBack(const T &document) {
    count(document, true);
    countInOrder(document, true);
  }
  // Only the goods, where the orders behind the document know already what has become of them.
  template <class T> void postGoods(const T &document) { count(document, false); }
  template <class T> void takeBackGoods(const T &document) { count(document, true); }
  // Of an approved document that is deleted: its goods have moved for good, and the item status remembers it.
  template <class T> void clearAway(const T &document) {
    for (const GoodsMove &move : MovesOf(document))
      if (move.countsNow) add(move.item, move.location, &ItemStatusVc::FirstQty, move.quantity);
  }
  // Of one that is there, but moved its goods when their quantity was not kept: they are no part of the stock.
  template <class T> void leaveOut(const T &document) {
    for (const GoodsMove &move : MovesOf(document))
      if (move.countsNow) add(move.item, move.location, &ItemStatusVc::FirstQty, -move.quantity);
  }
  void store();

private:
  void count(const OrderVc &order, bool back);
  void count(const POVc &order, bool back);
  void count(const ProdVc &production, bool back);
  void count(const GoodsInVc &receipt, bool back) { countGoods(MovesOf(receipt), receipt.OKFlag, back); }
  void count(const StockMovVc &movement, bool back) { countGoods(MovesOf(movement), movement.OKFlag, back); }
  void count(const InvoiceVc &invoice, bool back) { countGoods(MovesOf(invoice), invoice.OKFlag, back); }
  void count(const ShipVc &shipment, bool back) { countIssue(MovesOf(shipment), shipment.OKFlag, back); }
  void count(const StockOutVc &issue, bool back) { countIssue(MovesOf(issue), issue.OKFlag, back); }
  void countGoods(const std::vector<GoodsMove> &moves, bool approved, bool back);
  void countIssue(const std::vector<GoodsMove> &moves, bool approved, bool back);

  template <class T> void countInOrder(const T &, bool) {}
  void countInOrder(const ShipVc &shipment, bool back);
  void countInOrder(const InvoiceVc &invoice, bool back);
  void countInOrder(const GoodsInVc &receipt, bool back);

  // Orders are read when something changes in them first. Until they are stored, they count for nothing.
  template <class Order> using Orders = std::map<std::int32_t, Record<Order>>;
  template <class Order> Order *open(Orders<Order> &orders, std::int32_t number);
  template <class Order> typename Order::Row *openRow(Orders<Order> &orders, std::int32_t number, std::int32_t row);
  template <class Order> void store(Orders<Order> &orders);

  void add(std::string_view item, std::string_view location, m4val ItemStatusVc::*which, const m4val &quantity);

  std::string onlyOf_;
  std::map<std::pair<std::string, std::string>, ItemStatusVc> items_; // by item and location: what is added to them
  Orders<OrderVc> orders_;
  Orders<POVc> purchaseOrders_;
};
