// Stock accounts and their objects (such as cost centres), for the postings of all documents that move goods.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "ledger/books/objects.h"

// The stock account of the location, else of the item group, else of the company. An empty location means the main
// location. Goods must be posted to this account both when they come in and when they leave. Otherwise an amount would
// stay on it after all goods have left.
Str<10> StockAccountOf(std::string_view item, std::string_view location);
// The objects (such as cost centres) of a posting on the stock account, when this item comes in or goes out.
ObjectList ObjectsOnStock(std::string_view item);
// The objects (such as cost centres) that all items of a document share. Amounts for the whole document, such as
// freight, are posted with them.
template <class T> ObjectList ObjectsOfGoods(const T &document) {
  std::vector<ObjectList> ofRows;
  for (const auto &row : RowsOf(document))
    if (!row.ItemCode.empty()) ofRows.push_back(ObjectsOnStock(row.ItemCode));
  return CommonObjects(ofRows);
}

// Whether goods are posted to the accounts of their item groups. Two settings decide this.
bool UsesAccountsOfGroups();

// The text of a ledger transaction, with the currency and exchange rate of its document added.
str255 TextWithRate(std::string_view text, std::string_view currency, const m4val &rate);
