// For fields that the program changes by itself, never the user, such as OpenFlag of an order. A client may send
// anything. So when a record is stored, the rule `keep` of its register sets these fields back to their stored values.
// For fields that cannot be changed once the document is approved, use the rule `approvals`.
//
//   void KeepOrder(const OrderVc &stored, OrderVc &order) {
//     Keep(stored, order, &OrderVc::ShipFlag, &OrderVc::OpenFlag);
//     KeepInRows(stored, order, &OrderVc::Row::ShipQty);
//   }
#pragma once

#include "definitions/record.h"

#include <algorithm>

template <class T, class... Fields> void Keep(const T &stored, T &record, Fields T::*...fields) {
  ((record.*fields = stored.*fields), ...);
}

// Sets fields of the rows back to their stored values. The first row gets the values of the first stored row, and so
// on.
template <class T, class... Fields> void KeepInRows(const T &stored, T &record, Fields T::Row::*...fields) {
  const auto before = RowsOf(stored);
  const auto rows = RowsOf(record);
  for (std::size_t i = 0; i < std::min(before.size(), rows.size()); i++) ((rows[i].*fields = before[i].*fields), ...);
}

// Lists show this character as a tick. It is used in the status field of records that are approved or done.
constexpr char TickInLists = 18;

// True only while the approval itself is being stored, not when an approved document is stored again later. Business
// rules ask this, so that they post a document only once.
template <class T> bool IsApprovedNow(const T &document, const T *stored) {
  return document.OKFlag && !(stored && stored->OKFlag);
}
