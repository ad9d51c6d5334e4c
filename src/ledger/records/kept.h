// Fields that only rules may change: the record that comes to be stored has them as they were when it was read, or as a
// client likes them to be. For the `keep` rule of a register. What an approval closes is told by its `approvals`.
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

// In the rows that both have, by their place.
template <class T, class... Fields> void KeepInRows(const T &stored, T &record, Fields T::Row::*...fields) {
  const auto before = RowsOf(stored);
  const auto rows = RowsOf(record);
  for (std::size_t i = 0; i < std::min(before.size(), rows.size()); i++) ((rows[i].*fields = before[i].*fields), ...);
}

// The character that lists show as a tick, in the status field of what is approved or done.
constexpr char TickInLists = 18;

// An approval counts once, in the store that brings it.
template <class T> bool IsApprovedNow(const T &document, const T *stored) {
  return document.OKFlag && !(stored && stored->OKFlag);
}
