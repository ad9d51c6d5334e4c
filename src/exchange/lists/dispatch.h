// What the lists with addresses share: who ships goods makes his labels from them.
#pragma once

#include "definitions/record.h"
#include "registers/ItemVc.h"

#include <algorithm>
#include <optional>

// The text that an item has for them, among its names in other languages.
inline std::optional<Str<60>> DispatchText(const ItemVc &item) {
  const auto texts = RowsOf(item);
  const auto found = std::ranges::find_if(texts, [](const ItemVc::Row &text) { return text.LangCode == "RUV"; });
  return found == texts.end() ? std::nullopt : std::optional(found->Spec);
}
