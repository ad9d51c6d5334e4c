// Recipes: items that are made up of others.
//
// Such an item is no goods of its own. It is reserved, delivered and valued through what it consists of.
#pragma once

#include "core/m4val.h"
#include "core/text.h"
#include "registers/ItemVc.h"
#include "registers/RecipeVc.h"

#include <vector>

struct Component {
  Str<20> item;
  Str<60> text;
  m4val quantity;
};

// What so many of an item consist of. Nothing when the item or the recipe does not exist, or nothing goes into it: then
// the item is goods itself.
std::vector<Component> ComponentsOf(std::string_view item, std::string_view recipe, const m4val &quantity);

// By which it is sold and taken out of the stock. Other items may name a recipe too: that by which they are produced.
Str<20> RecipeOfSale(const ItemVc &item);

m4val RecipeCost(std::string_view recipe); // of all that goes into it, with the extra costs; blank for nothing

m4val YieldOf(const RecipeVc &recipe, std::string_view item); // of one production; 0 when the recipe does not tell

m4val WholeUnits(const m4val &quantity); // rounded down: nobody gets half of what is put together
