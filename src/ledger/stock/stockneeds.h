// What the stock lacks: how much of an item is to be ordered or produced, and for how many its components are enough.
#pragma once

#include "definitions/record.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"

#include <vector>

// ---- ordering -------------------------------------------------------------------------------------------------------

// The default supplier of an item is taken; when one is named, it has to be that one.
struct SupplierChoice {
  Str<20> supplier = {};
  bool anyOfHis = false; // the named one also for items of which he is not the default supplier
};
Record<ItemSupplierVc> FindItemSupplier(std::string_view item, const SupplierChoice &choice = {});

struct OrderNeed {
  ItemStatusVc stock;
  m4val available;                 // in stock and on its way, less what is reserved
  m4val toOrder;                   // up to the item's reorder level, on the supplier's terms; blank for nothing
  Record<ItemSupplierVc> supplier; // false: there is none
};
// For a location, or for all together when it is empty.
OrderNeed QuantityToOrder(const ItemVc &item, std::string_view location = {}, const SupplierChoice &choice = {});

// ---- producing ------------------------------------------------------------------------------------------------------

struct ProductionNeed {
  m4val shortfall; // up to the item's reorder level; blank for nothing
  m4val runs;      // whole productions that cover it; blank unless the item has a recipe that yields it
};
ProductionNeed ProductionRunsForShortfall(const ItemVc &item);

struct ComponentNeed {
  Str<20> item;
  m4val used = {}, made = {}; // in one production
  // At all locations. Available is what is in stock and on no delivery. Both are blank for services and the like.
  m4val available = m4val::blank(), reserved = m4val::blank();
};
struct Producible {
  m4val quantity; // whole units; blank when no component sets a limit
  std::vector<ComponentNeed> components;
};
// With `expand`, components that have a recipe are made of their own components too.
Producible RecipeProducibleQuantity(std::string_view item, std::string_view recipe, bool expand);
