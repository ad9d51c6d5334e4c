// What the `mayDelete` rules of registers are made of. A record stays while others need it; a finished document may go once
// the company deletes its day (MayDeleteByDate).
//
//   bool MayDeleteItem(const ItemVc &item, bool show) {
//     return MayDeleteUnless(Exists<ItemStatVc>(item.Code), show, msg::ItemHasStatistics);
//   }
#pragma once

#include "database/records/needs.h"
#include "ledger/records/periods.h"
#include "messages/Common.h"

inline bool MayDeleteUnless(bool isNeeded, bool show, int why = msg::RecordNeeded) {
  if (isNeeded && show) ShowLangMessage(why);
  return !isNeeded;
}

// For documents that stay for good once they are approved: `.mayDelete = MayDeleteUnapproved`.
template <class T, int Why = msg::RecordNeeded> bool MayDeleteUnapproved(const T &document, bool show) {
  return MayDeleteUnless(document.OKFlag, show, Why);
}
