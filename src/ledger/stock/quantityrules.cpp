// Business rules that update the quantities when a document is stored. When a document is changed or deleted, its
// earlier changes are undone.
#include "ledger/door.h"
#include "ledger/records/kept.h"
#include "ledger/stock/quantities.h"
#include "ledger/stock/stockqueue.h"

namespace {

// ---- orders and purchase orders -------------------------------------------------------------------------------------

template <class T> void Count(const T *stored, const T *order) {
  QuantityChanges changes;
  if (stored) changes.takeBack(*stored);
  if (order) changes.post(*order);
  changes.store();
}

// An imported order may replace a stored one with the same number.
template <class T> void CountImported(T &order) {
  UpdateOrderStatus(order);
  const auto stored = Find<T>(order.SerNr);
  Count(stored ? &*stored : nullptr, &order);
}

template <class T> Rules<T> CountedOrderRules() {
  return {
      .beforeInsert = UpdateOrderStatus,
      .afterInsert = [](T &order, Recid) { Count<T>(nullptr, &order); },
      .beforeUpdate = [](T &order, const T &, Recid) { UpdateOrderStatus(order); },
      .afterUpdate = [](T &order, const T &stored, Recid) { Count(&stored, &order); },
      .onDelete = [](const T &order) { Count<T>(&order, nullptr); },
      .prepareImport = CountImported,
  };
}

// ---- documents that move goods --------------------------------------------------------------------------------------

// Updates the stock figures when a document is deleted.
template <class T> void TakeBack(const T &document) {
  QuantityChanges changes;
  // An approved document has moved its goods. They do not come back when it is deleted.
  if (document.OKFlag)
    changes.clearAway(document);
  else
    changes.takeBack(document);
  changes.store();
}

// An invoice that was made from projects or several orders has a list of them, stored under its number. The list is
// deleted with the invoice, or it would belong to the next invoice with that number.
void TakeBack(const InvoiceVc &invoice) {
  TakeBack<InvoiceVc>(invoice);
  if (const auto sources = SourcesOf(invoice)) DeleteRecordById(sources);
}

template <class T> void EnterImported(T &document) {
  const auto stored = Find<T>(document.SerNr);
  if (stored && stored->OKFlag) return;
  QuantityChanges changes;
  if (stored) changes.takeBackGoods(*stored);
  sentByOthers ? changes.post(document) : changes.postGoods(document);
  changes.store();
  if (document.OKFlag) EnterInStockQueue(document);
}

template <class T> Rules<T> MovedGoodsRules() {
  return {
      .afterInsert = [](T &document, Recid) { EnterQuantities(document, nullptr); },
      .afterUpdate = [](T &document, const T &stored, Recid) { EnterQuantities(document, &stored); },
      .onDelete = TakeBack,
      .prepareImport = EnterImported,
  };
}

// Of imported stock figures, only the opening quantity (FirstQty) is used.
void EnterMovedBefore(ItemStatusVc &told) {
  ItemStatusVc status = GetStockLevel(told.ItemCode, told.Location);
  status.InStock += told.FirstQty - status.FirstQty;
  status.FirstQty = told.FirstQty;
  told = status;
}

} // namespace

std::span<const RegisterRules> QuantityRules() {
  static const RegisterRules rules[] = {
      Rules<ItemStatusVc>{.prepareImport = EnterMovedBefore},
      CountedOrderRules<OrderVc>(),
      CountedOrderRules<POVc>(),
      MovedGoodsRules<GoodsInVc>(),
      MovedGoodsRules<ShipVc>(),
      MovedGoodsRules<StockOutVc>(),
      MovedGoodsRules<StockMovVc>(),
      MovedGoodsRules<ProdVc>(),
      MovedGoodsRules<InvoiceVc>(),
  };
  return rules;
}
