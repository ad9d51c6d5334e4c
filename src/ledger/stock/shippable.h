// How much of each item in a list, such as a list of orders, could be shipped now. Quantities that earlier lines of the
// list ask for are not available to later lines.
#pragma once

#include "core/m4val.h"
#include "registers/ItemVc.h"

#include <map>
#include <string>

class ShippableQuantities {
public:
  // What is left of the item for the next line of the list, which may be more than `wanted`. Blank for an item that
  // does not exist.
  m4val next(std::string_view item, const m4val &wanted);

private:
  m4val ofComponents(const ItemVc &item, const m4val &wanted);
  m4val take(std::string_view item, const m4val &quantity); // returns what was left before

  std::map<std::string, m4val> taken_;
};
