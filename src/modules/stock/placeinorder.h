// Finds the row of the order for a row of a delivery or goods receipt. Documents from other programs may name only the
// item, not the row of the order.
#pragma once

#include "core/text.h"

#include <algorithm>
#include <cstdint>
#include <span>

// Returns the index of the order's row with this item, or -1. If several rows have the item, returns the first one that
// no row of the delivery or goods receipt refers to yet.
template <class Ordered, class Row>
int PlaceInOrder(std::span<const Ordered> ordered, Str<20> Ordered::*itemOrdered, const Str<20> &item,
                 std::span<const Row> rows, std::int32_t Row::*place) {
  int found = -1;
  for (int at = static_cast<int>(ordered.size()); at-- > 0;)
    if (ordered[at].*itemOrdered == item && (found < 0 || std::ranges::count(rows, at, place) == 0)) found = at;
  return found;
}
