// How much of the items on somebody's list could be shipped now. What earlier lines of the list ask for is no longer
// there for later ones.
#pragma once

#include "core/m4val.h"
#include "registers/ItemVc.h"

#include <map>
#include <string>

class ShippableQuantities {
public:
  // What is left of the item for this line, which may be more than it wants. Blank for an item that does not exist.
  m4val next(std::string_view item, const m4val &wanted);

private:
  m4val ofComponents(const ItemVc &item, const m4val &wanted);
  m4val take(std::string_view item, const m4val &quantity); // gives what was left before

  std::map<std::string, m4val> taken_;
};
