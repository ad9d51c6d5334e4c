// Documents change quantities when they are stored. When a document is changed or deleted, the changes of its previous
// version are taken back.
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

// An approved document can only be deleted when it is old. Its goods stay moved, and its order waits for nothing. A
// draft is taken back.
template <class T> void TakeBack(const T &document) {
  QuantityChanges changes;
  if (document.OKFlag)
    changes.clearAway(document);
  else
    changes.takeBack(document);
  changes.store();
}

// The list of sources is deleted with the invoice, or it would belong to the next invoice with that number.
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

// In a restored backup, the item status has what documents that were deleted since have moved (FirstQty). Only that is
// taken from it: all other quantities are counted as the documents are imported.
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
