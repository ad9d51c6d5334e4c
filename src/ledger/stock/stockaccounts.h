// What the postings of all documents that move goods share.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "ledger/books/objects.h"

// On which account goods lie: that of their location, else that of their item group, else the company's. Whatever brings
// them in or takes them out asks here, so that none of these keeps a rest. An empty location is the main one.
Str<10> StockAccountOf(std::string_view item, std::string_view location);
// What they have beside it there, coming in or going out.
ObjectList ObjectsOnStock(std::string_view item);
// What is booked about all goods of a document, such as their freight, is about those that they share.
template <class T> ObjectList ObjectsOfGoods(const T &document) {
  std::vector<ObjectList> ofRows;
  for (const auto &row : RowsOf(document))
    if (!row.ItemCode.empty()) ofRows.push_back(ObjectsOnStock(row.ItemCode));
  return CommonObjects(ofRows);
}

// Where deliveries book the cost of goods, the accounts of item groups count only if the company wants it so.
bool UsesAccountsOfGroups();

// The text of a ledger transaction tells the currency of its document, and the rate.
str255 TextWithRate(std::string_view text, std::string_view currency, const m4val &rate);
