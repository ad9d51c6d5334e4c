// Recipes: the components that an item is made of.
//
// An item that is sold by a recipe has no stock of its own. Its components are reserved, delivered and valued instead.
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

// The components of this quantity of an item. Empty if the item or the recipe does not exist, or the recipe has no
// components: then the item itself is moved.
std::vector<Component> ComponentsOf(std::string_view item, std::string_view recipe, const m4val &quantity);

// The recipe whose components leave the stock when the item is sold. Empty for an item that is stocked itself. Such an
// item can have a recipe, too, but only for its production.
Str<20> RecipeOfSale(const ItemVc &item);

m4val RecipeCost(std::string_view recipe); // cost prices and extra costs; blank if it has no components

// The units of the item that one production makes; 0 if the recipe does not list the item as made.
m4val YieldOf(const RecipeVc &recipe, std::string_view item);

m4val WholeUnits(const m4val &quantity); // rounded down: half a kit cannot be delivered
