// Finds an item's text for shipping labels. The exported lists of orders and invoices with delivery addresses contain
// this text, and companies print their labels from these lists.
#pragma once

#include "definitions/record.h"
#include "registers/ItemVc.h"

#include <algorithm>
#include <optional>

// Returns the item's text for shipping labels. Users enter it among the item's names in other languages, with the
// language code RUV.
inline std::optional<Str<60>> DispatchText(const ItemVc &item) {
  const auto texts = RowsOf(item);
  const auto found = std::ranges::find_if(texts, [](const ItemVc::Row &text) { return text.LangCode == "RUV"; });
  return found == texts.end() ? std::nullopt : std::optional(found->Spec);
}
