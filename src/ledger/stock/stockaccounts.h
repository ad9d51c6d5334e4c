// Stock accounts and their objects, for the postings of all documents that move goods.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "ledger/books/objects.h"

// The stock account of the location; if that has none, the account of the item group, else the company's. An empty
// location means the main location. Goods are posted on this account both when they come in and when they leave, so
// that nothing is left on it when all goods have left.
Str<10> StockAccountOf(std::string_view item, std::string_view location);
// The objects that a posting on the stock account has, for goods that come in or go out.
ObjectList ObjectsOnStock(std::string_view item);
// Amounts for all goods of a document, such as freight, are posted with the objects that all of its items share.
template <class T> ObjectList ObjectsOfGoods(const T &document) {
  std::vector<ObjectList> ofRows;
  for (const auto &row : RowsOf(document))
    if (!row.ItemCode.empty()) ofRows.push_back(ObjectsOnStock(row.ItemCode));
  return CommonObjects(ofRows);
}

// Whether goods are posted to the accounts of their item groups. This is always so, unless the cost of goods is posted
// with deliveries (a setting): then AccountsFromItemGroup decides.
bool UsesAccountsOfGroups();

// The text of a ledger transaction, with the currency and exchange rate of its document added.
str255 TextWithRate(std::string_view text, std::string_view currency, const m4val &rate);
