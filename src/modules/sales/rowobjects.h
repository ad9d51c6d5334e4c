// The objects (such as cost centres) with which sales and the cost of their goods are posted.
#pragma once

#include "database/records/records.h"
#include "ledger/books/objects.h"
#include "ledger/money/totals.h"
#include "registers/ItemVc.h"
#include "registers/UserVc.h"

// The objects (such as cost centres) for a sale: those of the row, its item, the document and the salesperson. A down
// payment is for the whole order, so it has only those of the document and the salesperson.
template <class T> ObjectList ObjectsOfRow(const T &document, const typename T::Row &row) {
  const auto salesperson = Find<UserVc>(document.SalesMan);
  if (row.RowKind != SalesRow::item) return CombineObjects({document.Objects, salesperson->Objects});
  return CombineObjects({row.Objects, Find<ItemVc>(row.ArtCode)->Objects, document.Objects, salesperson->Objects});
}

// The objects (such as cost centres) for the cost of delivered goods: those of the sale, and those of `goods`, which
// can be a component of the sold item.
template <class T> ObjectList ObjectsOfCost(const T &document, const typename T::Row &row, std::string_view goods) {
  return CombineObjects({ObjectsOfRow(document, row), Find<ItemVc>(goods)->Objects});
}
