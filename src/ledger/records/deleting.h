// Helpers for the `mayDelete` rules of registers. A record cannot be deleted while other records need it. A finished
// document can be deleted when its date is not after the deletion date in the settings (MayDeleteByDate).
//
//   bool MayDeleteItem(const ItemVc &item, bool show) {
//     return MayDeleteUnless(Exists<ItemStatVc>(item.Code), show, msg::ItemHasStatistics);
//   }
//
// A code is in use as long as any record has it in one of the given fields or row columns:
//
//   IsUsedIn<PersonVc, &PersonVc::PayType, &PersonVc::Row::PayType>(type.Code)
#pragma once

#include "database/records/records.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"

#include <algorithm>

template <auto Field, class T> bool Names(const T &record, std::string_view code) {
  if constexpr (requires { record.*Field; })
    return record.*Field == code;
  else
    return std::ranges::any_of(RowsOf(record), [&](const auto &row) { return row.*Field == code; });
}
template <class T, auto... Fields> bool IsUsedIn(std::string_view code) {
  for (auto &record : Walk<T>())
    if ((Names<Fields>(*record, code) || ...)) return true;
  return false;
}

inline bool MayDeleteUnless(bool isNeeded, bool show, int why = msg::RecordNeeded) {
  if (isNeeded && show) ShowLangMessage(why);
  return !isNeeded;
}

// For documents that cannot be deleted once they are approved: `.mayDelete = MayDeleteUnapproved`.
template <class T, int Why = msg::RecordNeeded> bool MayDeleteUnapproved(const T &document, bool show) {
  return MayDeleteUnless(document.OKFlag, show, Why);
}
