// How much of each item in a list, such as a list of orders, could be shipped now. Quantities that earlier lines of the
// list ask for are not available to later lines.
#pragma once

#include "core/m4val.h"
#include "registers/ItemVc.h"

#include <map>
#include <string>

class ShippableQuantities {
public:
  // Returns the unreserved stock that remains after earlier lines of the list, and then subtracts `wanted` from it.
  // Blank for an unknown item.
  m4val next(std::string_view item, const m4val &wanted);

private:
  m4val ofComponents(const ItemVc &item, const m4val &wanted);
  m4val take(std::string_view item, const m4val &quantity); // returns what was available before

  std::map<std::string, m4val> taken_;
};
