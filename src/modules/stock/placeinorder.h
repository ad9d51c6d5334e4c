// A delivery or a goods receipt that another program sends may name its items, and not the rows of the order.
#pragma once

#include "core/text.h"

#include <algorithm>
#include <cstdint>
#include <span>

// Which row of the order has the item, -1 for none. Of several it is the one that no row of the document belongs to yet.
template <class Ordered, class Row>
int PlaceInOrder(std::span<const Ordered> ordered, Str<20> Ordered::*itemOrdered, const Str<20> &item,
                 std::span<const Row> rows, std::int32_t Row::*place) {
  int found = -1;
  for (int at = static_cast<int>(ordered.size()); at-- > 0;)
    if (ordered[at].*itemOrdered == item && (found < 0 || std::ranges::count(rows, at, place) == 0)) found = at;
  return found;
}
