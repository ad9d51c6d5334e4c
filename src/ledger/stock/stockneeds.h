// What is missing in the stock: how much of an item has to be ordered or produced, and how many units can be made of
// its components.
#pragma once

#include "definitions/record.h"
#include "registers/ItemStatusVc.h"
#include "registers/ItemSupplierVc.h"
#include "registers/ItemVc.h"

#include <vector>

// ---- ordering -------------------------------------------------------------------------------------------------------

// Items are ordered from their default supplier. If `supplier` is set, only the items with this default supplier are
// ordered or, with `anyOfHis`, all items that he sells.
struct SupplierChoice {
  Str<20> supplier = {};
  bool anyOfHis = false;
};
Record<ItemSupplierVc> FindItemSupplier(std::string_view item, const SupplierChoice &choice = {});

struct OrderNeed {
  ItemStatusVc stock;
  m4val available; // in stock and on its way, less what is reserved
  // The quantity that is missing to the item's reorder level, or the supplier's minimum order if that is more. Blank if
  // nothing has to be ordered: a very small shortage can wait (OrdThreshold).
  m4val toOrder;
  Record<ItemSupplierVc> supplier; // the default or chosen supplier; empty if there is none
};
// The need at one location; if `location` is empty, at all locations together.
OrderNeed QuantityToOrder(const ItemVc &item, std::string_view location = {}, const SupplierChoice &choice = {});

// ---- producing ------------------------------------------------------------------------------------------------------

struct ProductionNeed {
  m4val shortfall; // units missing to the item's reorder level; blank for none
  m4val runs;      // whole productions that cover the shortfall; blank unless the item has a recipe that makes it
};
ProductionNeed ProductionRunsForShortfall(const ItemVc &item);

struct ComponentNeed {
  Str<20> item;
  m4val used = {}, made = {}; // quantities in one production
  // `available` is what is in stock and not on a draft of a delivery. Both amounts are for all locations together, and
  // blank for services, which have no stock.
  m4val available = m4val::blank(), reserved = m4val::blank();
};
struct Producible {
  m4val quantity; // whole units; blank when no component sets a limit
  std::vector<ComponentNeed> components;
};
// With `expand`, components that have a recipe are replaced by their own components.
Producible RecipeProducibleQuantity(std::string_view item, std::string_view recipe, bool expand);
