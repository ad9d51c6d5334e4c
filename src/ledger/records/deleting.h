// What the `mayDelete` rules of registers are made of. A record stays while others need it; a finished document may go once
// the company deletes its day (MayDeleteByDate).
//
//   bool MayDeleteItem(const ItemVc &item, bool show) {
//     return MayDeleteUnless(Exists<ItemStatVc>(item.Code), show, msg::ItemHasStatistics);
//   }
//
// A code is in use as long as a record names it, in one of the fields or row columns that are meant for it:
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

// For documents that stay for good once they are approved: `.mayDelete = MayDeleteUnapproved`.
template <class T, int Why = msg::RecordNeeded> bool MayDeleteUnapproved(const T &document, bool show) {
  return MayDeleteUnless(document.OKFlag, show, Why);
}
