// Quantities: how much of an item is in stock, reserved, and still to come, and how much of an order is delivered and
// invoiced.
//
// Storing a document changes these quantities. When the document is changed or deleted, its earlier changes are undone.
// The business rules in quantityrules.cpp do this for all documents, so the modules need not. Only code that stores a
// document without running its business rules has to call EnterQuantities itself.
#pragma once

#include "core/date.h"
#include "ledger/stock/goods.h"
#include "registers/ItemStatusVc.h"
#include "registers/OrderVc.h"
#include "registers/POVc.h"

#include <map>
#include <string>

// ---- reading quantities ---------------------------------------------------------------------------------------------

// The quantities at a location; if `location` is empty, at all locations together. All are 0 if none are stored.
ItemStatusVc GetStockLevel(std::string_view item, std::string_view location = {});
// The quantity in stock at the end of that day, or now for an empty date.
m4val GetStockLevelAtDate(std::string_view item, std::string_view location, const tLongDate &date);

// ---- changing quantities ----------------------------------------------------------------------------------------------

// Changes the quantities for a document that has just been stored. `stored` is the document as it was stored before;
// null for a new document. If `stored` was approved already, nothing changes: its goods were moved then.
void EnterQuantities(const GoodsInVc &receipt, const GoodsInVc *stored);
void EnterQuantities(const ShipVc &shipment, const ShipVc *stored);
void EnterQuantities(const StockOutVc &issue, const StockOutVc *stored);
void EnterQuantities(const StockMovVc &movement, const StockMovVc *stored);
void EnterQuantities(const ProdVc &production, const ProdVc *stored);
void EnterQuantities(const InvoiceVc &invoice, const InvoiceVc *stored);

// Values of OrderVc::DelivState. `allInvoiced`: everything that was delivered has been invoiced.
namespace DelivState {
constexpr std::int16_t toInvoice = 0, nothingDelivered = 1, allInvoiced = 2;
}

// Sets the fields by which lists and searches show how much of an order is delivered and invoiced. They are calculated
// from the quantities of its rows.
void UpdateOrderStatus(OrderVc &order);
void UpdateOrderStatus(POVc &order);

// Collects the changes of several documents. Then store() stores each order and the stock figures of each item only
// once:
//
//   QuantityChanges changes;
//   changes.takeBack(stored);
//   changes.post(order);
//   changes.store();
class QuantityChanges {
public:
  QuantityChanges() = default;
  // Changes only the quantities of this item, without checking whether it is kept in stock. This is for an item whose
  // type is being changed: the stored item still has the old type.
  explicit QuantityChanges(std::string_view item) : onlyOf_(item) {}

  template <class T> void post(const T &document) {
    count(document, false);
    countInOrder(document, false);
  }
  template <class T> void takeBack(const T &document) {
    count(document, true);
    countInOrder(document, true);
  }
  // These two change only the stock figures of the items. post() and takeBack() also change the quantities in order
  // rows.
  template <class T> void postGoods(const T &document) { count(document, false); }
  template <class T> void takeBackGoods(const T &document) { count(document, true); }
  // Call this when an approved document is deleted. The quantity in stock does not change. So that the stock can still
  // be explained, what the document has brought in or taken out becomes part of the opening quantity (FirstQty).
  template <class T> void clearAway(const T &document) {
    for (const GoodsMove &move : MovesOf(document))
      if (move.countsNow) add(move.item, move.location, &ItemStatusVc::FirstQty, move.quantity);
  }
  // The opening quantity (FirstQty) must not include goods of stored documents. Subtracts those of this document.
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

  // For documents that change an order, such as its deliveries. open() reads the order and subtracts its open
  // quantities from the stock figures of the items. store() saves the changed order and adds the quantities that are
  // open now.
  template <class Order> using Orders = std::map<std::int32_t, Record<Order>>;
  template <class Order> Order *open(Orders<Order> &orders, std::int32_t number);
  template <class Order> typename Order::Row *openRow(Orders<Order> &orders, std::int32_t number, std::int32_t row);
  template <class Order> void store(Orders<Order> &orders);

  void add(std::string_view item, std::string_view location, m4val ItemStatusVc::*which, const m4val &quantity);

  std::string onlyOf_;
  // The changes of stock figures, by item and location.
  std::map<std::pair<std::string, std::string>, ItemStatusVc> items_;
  Orders<OrderVc> orders_;
  Orders<POVc> purchaseOrders_;
};
