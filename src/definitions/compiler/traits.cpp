/*
 * Writes one C++ array for each trait, in the order of `traits`, with the numbers in the order of
 * `holders`.
 */
#include "definitions/compiler/traits.h"

#include "definitions/compiler/format.h"

#include <algorithm>

std::string TraitLists(std::span<const Trait> traits, std::string_view type, const std::vector<TraitHolder> &holders) {
  std::string text;
  for (const auto &[word, meaning] : traits) {
    text += Format("\n// {}\nconstexpr {} {}[] = {", meaning, type, word);
    // Empty before the first number, so holders 3 and 7 give `{3, 7}`.
    std::string_view between;
    for (const TraitHolder &holder : holders)
      if (std::ranges::count(holder.traits, word)) {
        text += Format("{}{}", between, holder.number);
        between = ", ";
      }
    text += "};\n";
  }
  return text;
}
